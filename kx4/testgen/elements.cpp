/*
 * Builds the 3 x 3 matrix and the load of one linear triangle, and supplies a sample problem with
 * a known solution. estif3 takes one tensor for the whole triangle and goes through femgrad, which
 * tests det first. femelq samples the coefficients at the points of rule, placed on the triangle
 * with femphi, and calls gradients without a test, so det must not be zero there. Both combine the
 * same flux with gradients that are constant on the triangle.
 */
#include "kx4/testgen/elements.h"

#include <cmath>

#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

/// Three by three Gauss points, collapsed onto the triangle. Single precision, and the third weight, which is not
/// quite the first, are part of the rule.
constexpr struct {
    float xi, eta, weight;
} rule[] = {
    {-0.8f, -0.7745967f, 0.2738575f},
    {-0.11270166f, -0.7745967f, 0.438172f},
    {0.57459664f, -0.7745967f, 0.27385512f},
    {-0.88729835f, 0, 0.24691358f},
    {-0.5f, 0, 0.39506173f},
    {-0.11270166f, 0, 0.24691358f},
    {-0.9745967f, 0.7745967f, 0.034784466f},
    {-0.88729835f, 0.7745967f, 0.055655144f},
    {-0.8f, 0.7745967f, 0.034784466f},
};

// Corners follow cyclically: for i = 3, next is 1 and last is 2. On (0, 0), (1, 0), (0, 1) with
// det = 1, row 1 becomes (-1, -1).
Gradients gradients(const CornerValues& x, const CornerValues& y, double det) {
    Gradients grad;
    for (int i = 1; i <= 3; ++i) {
        const int next = i % 3 + 1, last = next % 3 + 1;
        grad(i, 1) = (y(next) - y(last)) / det;
        grad(i, 2) = (x(last) - x(next)) / det;
    }
    return grad;
}

/// grad_i^T K grad_j
double flux(const Gradients& grad, int i, const MaterialTensor& k, int j) {
    return k(1, 1) * grad(i, 1) * grad(j, 1) + k(1, 2) * grad(i, 1) * grad(j, 2) +
           k(2, 1) * grad(i, 2) * grad(j, 1) + k(2, 2) * grad(i, 2) * grad(j, 2);
}

double interpolate(const CornerValues& phi, const CornerValues& v) {
    return phi(1) * v(1) + phi(2) * v(2) + phi(3) * v(3);
}

}  // namespace

void femgrad(int element, const CornerValues& xe, const CornerValues& ye, Gradients& grad, double det, int& ierr) {
    constexpr int no_area = 3;
    ierr = det > 1e-17 ? 0 : no_area;
    if (ierr == 0) grad = gradients(xe, ye, det);
    else write_line(screen, "ERROR:negative area encountered at elmt: ", element);
}

void estif3(int element, ElementMatrix& ske, const CornerValues&, double det, const CornerValues& xe,
            const CornerValues& ye, const MaterialTensor& k, int& ierr) {
    ske = {};
    Gradients grad;
    femgrad(element, xe, ye, grad, det, ierr);
    if (ierr != 0) return;
    for (int i = 1; i <= 3; ++i)
        for (int j = 1; j <= 3; ++j) ske(i, j) = det / 2 * flux(grad, i, k, j);
}

void femelq(ElementMatrix& ske, CornerValues& fe, const CornerValues& xe, const CornerValues& ye, Material mat,
            PlaneFunction bfun, PlaneFunction cfun, PlaneFunction gfun) {
    const double det = doubled_area(xe, ye);
    const Gradients grad = gradients(xe, ye, det);
    ElementMatrix diffusion;
    CornerValues b_sum, c_sum, g_sum;  // of a coefficient times a basis function
    for (const auto& [xi, eta, weight] : rule) {
        const CornerValues phi{{femphi(1, xi, eta), femphi(2, xi, eta), femphi(3, xi, eta)}};
        const double x = interpolate(phi, xe), y = interpolate(phi, ye);
        MaterialTensor k;
        mat(k, x, y);
        const double b = bfun(x, y), c = cfun(x, y), g = gfun(x, y);
        // The gradients do not depend on the point, so b and c need just a weighted sum with
        // phi(i); the gradient of j is multiplied in after the loop.
        for (int i = 1; i <= 3; ++i) {
            for (int j = 1; j <= 3; ++j) diffusion(i, j) += weight * flux(grad, i, k, j);
            b_sum(i) += weight * phi(i) * b;
            c_sum(i) += weight * phi(i) * c;
            g_sum(i) += weight * phi(i) * g;
        }
    }
    // The weights add up to about 2, the area of the reference triangle, so det / 4 turns them
    // into det / 2, the area of the real one.
    for (int i = 1; i <= 3; ++i) {
        for (int j = 1; j <= 3; ++j)
            ske(i, j) = det / 4 * (diffusion(i, j) + b_sum(i) * grad(j, 1) + c_sum(i) * grad(j, 2));
        fe(i) = det / 4 * g_sum(i);
    }
}

double femphi(int i, double xi, double eta) { return (i == 2 ? xi + 1 : i == 3 ? eta + 1 : -(xi + eta)) / 2; }

void femmatk(MaterialTensor& k, double x, double y) {
    k = {};
    k(1, 1) = k(2, 2) = std::exp(x + y);
}

double femcnvx(double x, double) { return 2 * x; }
double femcnvy(double, double y) { return -5 * y; }

// What the equation gives for u = femexct. The terms with 5 y and -2 x come from femcnvy and
// femcnvx, the rest from femmatk, so a change to one of these functions has to be carried over
// here.
double femsrcg(double x, double y) {
    const double e = std::exp(x + y), p = x * (1 - x), q = y * (1 - y);
    return e * e * (p * (y * y + 3 * y) + q * (x * x + 3 * x)) + p * (y * y + y - 1) * e * (e + 5 * y) +
           q * (x * x + x - 1) * e * (e - 2 * x);
}

double femexct(double x, double y) { return std::exp(x + y) * x * (1 - x) * y * (1 - y); }

}  // namespace torvenix
