#include "kx4/krylov/ssor.h"

#include <cmath>

#include "kx4/common/vectors.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

/// A relaxation parameter outside (0, 2), such as one that was never set, would make the iteration diverge.
double usable(double omega) { return omega > 0 && omega < 2 ? omega : 1; }

/// A row without a diagonal is relaxed as if it had 1 there.
double divisor(double diagonal) { return diagonal != 0 ? diagonal : 1; }

/// Entries first .. last of a row times z.
double sum(int first, int last, cints ja, creals a, creals z) {
    double total = 0;
    for (int k = first; k <= last; ++k) total += a(k) * z(ja(k));
    return total;
}

/// z := (D + omega L)^-1 r
void forward_solve(int n, cints ia, cints idiag, cints ja, creals a, double omega, creals d, creals r, reals z) {
    for (int i = 1; i <= n; ++i) z(i) = (r(i) - omega * sum(ia(i), idiag(i) - 1, ja, a, z)) * d(i);
}

/// z := z / (omega (2 - omega))
void scale_ssor(int n, double omega, reals z) {
    const double scale = omega * (2 - omega);
    if (scale == 1) return;
    for (int i = 1; i <= n; ++i) z(i) = z(i) / scale;
}

/// Symmetric SOR sweeps on A x = r.
struct Sweeps {
    double omega;
    int n;
    cints ia, idiag, ja;
    creals a, r;
    reals x;

    void forward() const {
        for (int i = 1; i <= n; ++i) relax(i);
    }
    void backward() const {
        for (int i = n; i >= 1; --i) relax(i);
    }
    /// Both ways, `count` times, with the change of x(1) on the screen.
    void repeat(int count) const {
        for (int k = 1; k <= count; ++k) {
            const double before = x(1);
            forward();
            backward();
            write_line(screen, k, std::abs(before - x(1)));
        }
    }

private:
    void relax(int i) const {
        const int diagonal = idiag(i);
        const double s = r(i) - sum(ia(i), diagonal - 1, ja, a, x) - sum(diagonal + 1, ia(i + 1) - 1, ja, a, x);
        x(i) = x(i) + omega * (s / divisor(a(diagonal)) - x(i));
    }
};

}  // namespace

void ssorapp(int n, cints ia, cints idiag, cints ja, creals a, double omega, creals d, creals r, reals z) {
    omega = usable(omega);
    forward_solve(n, ia, idiag, ja, a, omega, d, r, z);
    for (int i = n; i >= 1; --i) z(i) = (z(i) / d(i) - omega * sum(idiag(i) + 1, ia(i + 1) - 1, ja, a, z)) * d(i);
    scale_ssor(n, omega, z);
}

void ssorapp_by_levels(int n, const LevelOrder& matrix, double omega, creals d, creals r, reals z) {
    omega = usable(omega);
    matrix.forward(r, z, [=](int i, double ri, double sum) { return (ri - omega * sum) * d(i); });
    matrix.backward(z, [=](int i, double, double sum) { return (z(i) / d(i) - omega * sum) * d(i); });
    scale_ssor(n, omega, z);
}

void sorapp(int n, cints ia, cints idiag, cints ja, creals a, double omega, creals d, creals r, reals z) {
    omega = usable(omega);
    forward_solve(n, ia, idiag, ja, a, omega, d, r, z);
    dscal1(n, omega, z, z);
}

void gsapp(int n, cints ia, cints idiag, cints ja, creals a, creals d, creals r, reals z) {
    forward_solve(n, ia, idiag, ja, a, 1, d, r, z);
}

void ssorstp(int nsweep, double omega, int n, cints ia, cints idiag, cints ja, creals a, creals r, reals x) {
    const Sweeps sweeps{usable(omega), n, ia, idiag, ja, a, r, x};
    for (int i = 1; i <= n; ++i)  // x is still zero behind element i
        x(i) = sweeps.omega * (r(i) - sum(ia(i), idiag(i) - 1, ja, a, x)) / divisor(a(idiag(i)));
    sweeps.backward();
    sweeps.repeat(nsweep - 1);
}

void ssorst0(int nsweep, double omega, int n, cints ia, cints idiag, cints ja, creals a, creals r, creals x0,
             reals x) {
    const Sweeps sweeps{usable(omega), n, ia, idiag, ja, a, r, x};
    dcopy1(n, x0, x);
    sweeps.forward();
    sweeps.backward();
    sweeps.repeat(nsweep - 1);
}

}  // namespace torvenix
