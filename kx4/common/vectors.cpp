/*
 * Does elementary arithmetic, norms, permutations and sparse updates on views counted from 1.
 * Where a stride is given, Steps hands out the positions one at a time; the other loops index
 * directly. The largest magnitude and the Euclidean norm are templates over a function of the
 * position, so the norm of a difference needs no array to hold it. The sparse kernels match
 * indices through the caller's marker, which they clear where it will be read before they fill it.
 * grotgen settles a rotation once, and grotap repeats it on other pairs according to the job it
 * left.
 */
#include "kx4/common/vectors.h"

#include <bit>
#include <cmath>
#include <numeric>

#include "kx4/common/errors.h"

namespace torvenix {

namespace {

/// The positions of a strided vector, one after the other.
class Steps {
public:
    // A negative stride starts at the far end: n = 4 and inc = -2 give 1 + 3 * 2 = 7, then 5, 3,
    // 1. The product is formed in 64 bits, since it may not fit an int.
    Steps(int n, int inc) : next_(inc >= 0 ? 1 : 1 - std::int64_t{n - 1} * inc), inc_(inc) {}
    // Every call moves on, so a loop has to call it exactly once for each element.
    std::int64_t operator()() {
        const std::int64_t position = next_;
        next_ += inc_;
        return position;
    }

private:
    std::int64_t next_, inc_;
};

}  // namespace

// Fills and sequences

void ifills(int n, int v, ints x, int incx) {
    if (incx == 1) return ifill1(n, v, x);
    Steps at(n, incx);
    for (int i = 1; i <= n; ++i) x(at()) = v;
}
void dfills(int n, double v, reals x, int incx) {
    if (incx == 1) return dfill1(n, v, x);
    Steps at(n, incx);
    for (int i = 1; i <= n; ++i) x(at()) = v;
}
void ifill1(int n, int v, ints a) {
    for (int i = 1; i <= n; ++i) a(i) = v;
}
void dfill1(int n, double v, reals x) {
    for (int i = 1; i <= n; ++i) x(i) = v;
}
void iseqs(int n, int k, ints a) {
    for (int i = 1; i <= n; ++i) a(i) = k + i;
}
void iident(int n, ints a) { iseqs(n, 0, a); }
void dseqs(int n, double v, reals x) {
    for (int i = 1; i <= n; ++i) x(i) = v + i;
}

// Copies

void icopys(int n, cints x, int incx, ints y, int incy) {
    if (incx == 1 && incy == 1) return icopy1(n, x, y);
    Steps from(n, incx), to(n, incy);
    for (int i = 1; i <= n; ++i) y(to()) = x(from());
}
void icopy1(int n, cints x, ints y) {
    for (int i = 1; i <= n; ++i) y(i) = x(i);
}
void dcopy1(int n, creals x, reals y) {
    for (int i = 1; i <= n; ++i) y(i) = x(i);
}

// Scalings and updates

void dscal1(int n, double alpha, creals x, reals y) {
    for (int i = 1; i <= n; ++i) y(i) = alpha * x(i);
}
void dnegs(int n, reals x, int incx) {
    Steps at(n, incx);
    for (int i = 1; i <= n; ++i) {
        // The reference lets one position serve for reading and writing; a second at() would
        // already be the next element.
        double& element = x(at());
        element = -element;
    }
}
void iaddc(int n, int k, ints a) {
    for (int i = 1; i <= n; ++i) a(i) += k;
}
void iaddcs(int n, int k, ints a, int inca) {
    Steps at(n, inca);
    for (int i = 1; i <= n; ++i) a(at()) += k;
}
void daxpz(int n, double alpha, creals x, creals y, reals z) {
    for (int i = 1; i <= n; ++i) z(i) = alpha * x(i) + y(i);
}
void daxpys(int n, double alpha, creals x, int incx, creals y, int incy, reals z, int incz) {
    Steps of_y(n, incy), of_z(n, incz);
    if (alpha == 0) {
        for (int i = 1; i <= n; ++i) z(of_z()) = y(of_y());
    } else if (incx == 1 && incy == 1 && incz == 1) {
        daxpz(n, alpha, x, y, z);
    } else {
        Steps of_x(n, incx);
        // Each vector has a Steps of its own, so it does not matter in which order the operands
        // are evaluated.
        for (int i = 1; i <= n; ++i) z(of_z()) = alpha * x(of_x()) + y(of_y());
    }
}
void dvadd(int n, creals x, creals y, reals z) {
    for (int i = 1; i <= n; ++i) z(i) = x(i) + y(i);
}
void dvmul(int n, creals x, creals y, reals z) {
    for (int i = 1; i <= n; ++i) z(i) = x(i) * y(i);
}
void dvmuls(int n, creals x, int incx, creals y, reals z, int incz) {
    Steps of_x(n, incx), of_z(n, incz);
    for (int i = 1; i <= n; ++i) z(of_z()) = x(of_x()) * y(i);
}
void dvdiv(int n, creals x, creals y, reals z) {
    for (int i = 1; i <= n; ++i) z(i) = y(i) / x(i);
}

// Reductions and norms

namespace {

// Partial results side by side do not wait for one another. Their number is fixed, so the result is too.

/// Largest |element(i)|. Without their sign, doubles are ordered as their bits are, and NaN stands above them all.
template <class Element>
double largest_magnitude(int n, Element element) {
    // Comparing as integers keeps a NaN once it is met. Comparisons of doubles with NaN are false,
    // so an ordinary maximum could lose it again.
    const auto magnitude = [&](int i) { return std::bit_cast<std::uint64_t>(std::abs(element(i))); };
    std::uint64_t part[4] = {};
    int i = 1;
    for (; i <= n - 3; i += 4)
        for (int k = 0; k < 4; ++k) part[k] = std::max(part[k], magnitude(i + k));
    // The one to three elements left over go to the first part: with n = 10 the groups are 1..4
    // and 5..8, and 9 and 10 come here.
    for (; i <= n; ++i) part[0] = std::max(part[0], magnitude(i));
    return std::bit_cast<double>(std::max({part[0], part[1], part[2], part[3]}));
}

// Sums the squares directly and accepts the result when it lies well inside the range of double.
// Otherwise a second pass over the elements divides them by the largest magnitude first. The
// function `element` is therefore evaluated several times for a position and must give the same
// value each time.
template <class Element>
double euclidean_norm(int n, Element element) {
    double part[8] = {};
    int i = 1;
    for (; i <= n - 7; i += 8)
        for (int k = 0; k < 8; ++k) part[k] += element(i + k) * element(i + k);
    for (; i <= n; ++i) part[0] += element(i) * element(i);
    const double sum = std::accumulate(part, part + 8, 0.0);
    // A NaN fails both comparisons and goes on to the slow path, as do a sum of 0 and an infinite
    // one.
    if (sum > 1e-270 && sum < 1e300) return std::sqrt(sum);

    // Squares may have left the range of numbers.
    const double scale = largest_magnitude(n, element);
    // A zero vector, an infinite element or a NaN ends here with the scale as the norm; dividing
    // by 0 or by infinity would make NaN out of the first two.
    if (!(scale > 0 && std::isfinite(scale))) return scale;
    double scaled = 0;
    for (i = 1; i <= n; ++i) scaled += (element(i) / scale) * (element(i) / scale);
    // Two elements of 1e200 have infinite squares, but scaled they add up to 2, and the norm is
    // 1e200 * sqrt(2).
    return scale * std::sqrt(scaled);
}

// `Sum` is wider than int, so totals on the way may pass the range of the elements. isumi narrows
// at the end, and there the total has to fit an int.
template <class Sum, class T>
Sum strided_sum(int n, View<const T> x, int incx) {
    Sum sum = 0;
    if (incx <= 0) return sum;
    Steps at(n, incx);
    for (int i = 1; i <= n; ++i) sum += x(at());
    return sum;
}

}  // namespace

double ddot1(int n, creals x, creals y) {
    double sum = 0;
    for (int i = 1; i <= n; ++i) sum += x(i) * y(i);
    return sum;
}
double dsums(int n, creals x, int incx) { return strided_sum<double>(n, x, incx); }
double isums(int n, cints x, int incx) { return strided_sum<double>(n, x, incx); }
int isumi(int n, cints x, int incx) { return static_cast<int>(strided_sum<std::int64_t>(n, x, incx)); }
int imaxv(int n, cints a) {
    int largest = 0;
    for (int i = 1; i <= n; ++i) largest = std::max(largest, a(i));
    return largest;
}
double dmaxa(int n, creals x) {
    return largest_magnitude(n, [=](int i) { return x(i); });
}
double dmaxdf(int n, creals x, creals y) {
    return largest_magnitude(n, [=](int i) { return x(i) - y(i); });
}
double dmaxab(int n, creals x) {
    return euclidean_norm(n, [=](int i) { return x(i); });
}
double dmaxdf2(int n, creals x, creals y) {
    return euclidean_norm(n, [=](int i) { return x(i) - y(i); });
}

// Gathers, scatters, permutations

void dgath(int n, cints idx, creals x, reals y) {
    for (int i = 1; i <= n; ++i) y(i) = x(idx(i));
}
void dscat(int n, cints idx, creals x, reals y) {
    for (int i = 1; i <= n; ++i) y(idx(i)) = x(i);
}
// Goes through a copy because a value overwritten early may be needed later. With idx = 2, 3, 1
// the values 10, 20, 30 become 20, 30, 10, and dscatr with the same idx brings them back.
void dperm1(int n, cints idx, reals x) {
    Array<double> permuted = allocated<double>("dperm1", std::max(n, 0));
    dgath(n, idx, x, permuted);
    dcopy1(n, permuted, x);
}
void dscatr(int n, cints idx, reals x) {
    Array<double> permuted = allocated<double>("dscatr", std::max(n, 0));
    dscat(n, idx, x, permuted);
    // Everything is copied back, so a position that idx does not name would receive whatever the
    // new array held there.
    dcopy1(n, permuted, x);
}
void isetc(int v, int n, cints idx, ints w) {
    for (int i = 1; i <= n; ++i) w(idx(i)) = v;
}
void iscatc(int v, int n, cints idx, cints map, ints w) {
    for (int i = 1; i <= n; ++i) w(map(idx(i))) = v;
}
void icompos(int n, ints a, cints b) {
    // Each a(i) is read just before it is replaced, so this works in place, provided that b does
    // not overlap a.
    for (int i = 1; i <= n; ++i) a(i) = b(a(i));
}
void invprm(int n, cints p, ints q) {
    // p = 2, 3, 1 gives q = 3, 1, 2. The two must be separate arrays.
    for (int i = 1; i <= n; ++i) q(p(i)) = i;
}
int ifindv(cints a, int n, int v) {
    for (int i = 1; i <= n; ++i)
        if (a(i) == v) return i;
    return 0;
}

// Scalings

void drsqrt(int n, reals x) {
    for (int i = 1; i <= n; ++i) x(i) = 1 / std::sqrt(x(i));
}
void dscexp(int n, reals x, creals ls) {
    for (int i = 1; i <= n; ++i) x(i) = std::exp(ls(i)) * x(i);
}
void dscexp2(int n, reals x, creals lr, creals lc) {
    // Adding the logarithms before the exponential lets large ones cancel: 2000 and -2000 give the
    // factor 1, where exp(1000) alone would overflow.
    for (int i = 1; i <= n; ++i) x(i) = std::exp(0.5 * (lr(i) + lc(i))) * x(i);
}

// Sparse vectors

double spdotm(creals xv, cints xi, int nx, creals yv, cints yi, int ny, ints mark) {
    // An empty vector ends it before the marker is touched.
    if (nx <= 0 || ny <= 0) return 0;
    if (ny >= nx) {  // the longer one is marked, the shorter one scanned
        std::swap(xv, yv);
        std::swap(xi, yi);
        std::swap(nx, ny);
    }
    // Clearing comes before marking, or the indices in common would be erased. The scan reads the
    // marker at the indices of y alone, so older contents elsewhere do no harm. With xi = 4, 7, 9
    // and yi = 7, 2 it finds place 2 for index 7 and 0 for index 2.
    for (int k = 1; k <= ny; ++k) mark(yi(k)) = 0;
    for (int k = 1; k <= nx; ++k) mark(xi(k)) = k;
    double sum = 0;
    for (int k = 1; k <= ny; ++k)
        if (const int place = mark(yi(k))) sum += yv(k) * xv(place);
    for (int k = 1; k <= nx; ++k) mark(xi(k)) = 0;
    return sum;
}

void spaxpby(double alpha, reals xv, ints xi, int& nx, double beta, creals yv, cints yi, int ny, ints mark) {
    for (int k = 1; k <= ny; ++k) mark(yi(k)) = 0;
    for (int k = 1; k <= nx; ++k) {
        mark(xi(k)) = k;
        // Scaling has to be finished before the updates below, which add to alpha x.
        xv(k) *= alpha;
    }
    for (int k = 1; k <= ny; ++k) {
        // With alpha = 2, beta = 10, x holding 5 at index 3, and y holding 2 at index 3 and 4 at
        // index 8, the first entry becomes 10 + 20 = 30 and 40 is appended for index 8. Entries
        // that cancel to zero stay in the list.
        if (const int place = mark(yi(k))) {
            xv(place) += beta * yv(k);
        } else {
            // The new entry is not marked, so an index that y held twice would be appended twice.
            ++nx;
            xi(nx) = yi(k);
            xv(nx) = beta * yv(k);
        }
    }
}

void dfiltop(std::string_view op, reals x, ints ix, int& n, double t) {
    const auto filter = [&](auto keeps) {
        int kept = 0;
        for (int i = 1; i <= n; ++i)
            if (keeps(x(i))) {
                // `kept` never passes i, so no pair is overwritten before it has been read.
                ++kept;
                x(kept) = x(i);
                ix(kept) = ix(i);
            }
        n = kept;
    };
    // What follows the first two characters is ignored, so an op padded with blanks works too.
    op = op.substr(0, 2);
    // NaN satisfies none of the four relations and is dropped. Mixed case such as "Le" matches no
    // line and leaves the list whole.
    if (op == "le" || op == "LE") filter([=](double v) { return v <= t; });
    if (op == "lt" || op == "LT") filter([=](double v) { return v < t; });
    if (op == "ge" || op == "GE") filter([=](double v) { return v >= t; });
    if (op == "gt" || op == "GT") filter([=](double v) { return v > t; });
}

// Plane rotations

void grotgen(double& a, double& b, double& cs, double& sn, int& job) {
    // Tested before a, so that the pair (0, 0) is kept as it is.
    if (b == 0) {
        job = keep_pair;
        cs = 1;
        sn = 0;
        return;
    }
    if (a == 0) {
        // cs and sn are not set for an exchange; grotap looks at the job first and does not use
        // them then.
        job = exchange_pair;
        a = b;
    } else {
        job = rotate_pair;
        // Dividing by the larger of the two keeps |t| at most 1, so its square cannot overflow.
        // For (3, 4), t = 0.75 and f = 1.25, hence sn = 0.8, cs = 0.6 and r = 5.
        if (std::abs(a) >= std::abs(b)) {
            const double t = b / a, f = std::sqrt(t * t + 1);
            cs = 1 / f;
            sn = t / f;
            a = f * a;
        } else {
            const double t = a / b, f = std::sqrt(t * t + 1);
            sn = 1 / f;
            cs = t / f;
            a = f * b;
        }
    }
    b = 0;
}

void grotap(double& a, double& b, double cs, double sn, int job) {
    if (job == rotate_pair) {
        // Held back because the new b still needs the old a. With cs = 0.6 and sn = 0.8 the pair
        // (1, 2) becomes (2.2, -0.4); being a reflection, a second application restores it up to
        // rounding.
        const double rotated = a * cs + b * sn;
        b = a * sn - b * cs;
        a = rotated;
    } else if (job == exchange_pair) std::swap(a, b);
}

}  // namespace torvenix
