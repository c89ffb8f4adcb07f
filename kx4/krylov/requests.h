// How a method asks its caller: it is a coroutine, and a request is a co_await.
//
//     Run method(int n, creals b, reals w, kryist& ist, kryrst& rst) {
//         co_await iterate();
//         co_await product(x, r);                       // r := A x
//         const double size = co_await norm(r);
//         const creals z = co_await solve(r, room);     // r itself without a preconditioner
//     }                                                 // the end of the run is the last request
//
//     void solver(int n, creals b, reals w, kryist& ist, kryrst& rst, kryrep&) {
//         Run::resume(ist.iresum, ist.ireq, method, n, b, w, ist, rst);
//     }
//
// Loops over the variables of a coroutine are slow, because those live in its frame: vectors are combined by
// `each`, which works on copies.
#pragma once

#include <cmath>

#include "kx4/krylov/state.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Requests. A vector of a request lies in the work vector of the run.
namespace requests {

struct Plain {
    kryreq code;
    const double* source = nullptr;
    const double* target = nullptr;
};
struct ForNumber : Plain {};
struct ForSolve {
    creals from;
    reals to;
    bool wanted;  ///< otherwise the answer is `from` itself, as without a preconditioner
};

}  // namespace requests

inline requests::Plain iterate() { return {ask_iterate}; }
inline requests::Plain report() { return {ask_report}; }
inline requests::Plain stopping_test() { return {ask_stopping_test}; }
inline requests::Plain product(creals x, reals y) { return {ask_product, x.data(), y.data()}; }
inline requests::Plain symmetric_solve(creals r, reals z) { return {ask_symmetric_solve, r.data(), z.data()}; }
inline requests::ForSolve solve(creals r, reals z, bool wanted = true) { return {r, z, wanted}; }
inline requests::ForNumber dot(creals x, creals y) { return {{ask_dot, x.data(), y.data()}}; }
inline requests::ForNumber norm(creals x) { return {{ask_norm, x.data()}}; }

/// A run of a method.
class Run {
public:
    class promise_type {
    public:
        promise_type(int, creals, reals w, kryist& ist, kryrst& rst)
            : w_(w.data()),
              request_(ist.ireq),
              source_(ist.isrc),
              target_(ist.itgt),
              number_(&rst.rresult),
              preconditioned_(ist.iside == 2) {}
        promise_type(int, creals, reals w, kryrep& rep)
            : w_(w.data()), request_(rep.krreq), source_(rep.krsrc), target_(rep.krtgt) {}

        Run get_return_object() { return Run(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { throw; }

        std::suspend_always await_transform(requests::Plain request) {
            ask(request);
            return {};
        }
        auto await_transform(requests::ForNumber request) {
            struct Answer : std::suspend_always {
                const double* number;
                double await_resume() const noexcept { return *number; }
            };
            ask(request);
            return Answer{{}, number_};
        }
        auto await_transform(requests::ForSolve request) {
            struct Answer {
                bool asked;
                creals solution;
                bool await_ready() const noexcept { return !asked; }
                void await_suspend(std::coroutine_handle<>) const noexcept {}
                creals await_resume() const noexcept { return solution; }
            };
            const bool asked = preconditioned_ && request.wanted;
            if (asked) ask({ask_solve, request.from.data(), request.to.data()});
            return Answer{asked, asked ? creals(request.to) : request.from};
        }

    private:
        void ask(requests::Plain request) {
            request_ = request.code;
            if (request.source) source_ = request.source - w_;
            if (request.target) target_ = request.target - w_;
        }

        const double* w_;
        int& request_;
        std::int64_t& source_;
        std::int64_t& target_;
        const double* number_ = nullptr;
        bool preconditioned_ = false;
    };

    /// Continues the run at `point` until its next request. When there is none, or it is another method's, one
    /// begins.
    template <class... Parameters, class... Arguments>
    static void resume(ResumePoint& point, int& request, Run (*method)(Parameters...), Arguments&&... arguments) {
        const auto name = reinterpret_cast<void (*)()>(method);
        if (point.method_ != name) {
            point = nullptr;
            point.run_ = method(arguments...).handle_;
            point.method_ = name;
        }
        point.run_.resume();
        if (point.run_.done()) {
            point = nullptr;
            request = ask_end;
        }
    }

private:
    explicit Run(std::coroutine_handle<> handle) : handle_(handle) {}
    std::coroutine_handle<> handle_;
};

/// Vector k = 0, 1, .. of the work vector.
inline reals slot(reals w, int n, int k) { return w.part(std::int64_t{k} * n + 1, n); }

/// Runs an element-by-element formula over i = 1 .. n. Element i of its vectors may be one and the same, so the
/// compiler need not ask whether they overlap.
template <class Formula>
inline void each(int n, Formula formula) {
#pragma GCC ivdep
    for (int i = 1; i <= n; ++i) formula(i);
}

/// Counts a product, or ends the run when there were too many.
inline bool may_multiply(kryist& ist) {
    if (ist.inmv > ist.imaxmv) {
        ist.istinfo = stop_products;
        return false;
    }
    ++ist.inmv;
    return true;
}

/// A divisor that ends the run: zero, infinite or not a number.
inline bool useless(double divisor) { return divisor == 0 || !std::isfinite(divisor); }

}  // namespace torvenix
