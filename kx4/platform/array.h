// View and Array: runs of values whose elements count from 1.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <initializer_list>
#include <limits>
#include <new>
#include <type_traits>
#include <utility>

#include "kx4/platform/memory.h"

namespace torvenix {

#ifdef KX4_CHECKED
[[noreturn]] inline void out_of_bounds(std::int64_t index, std::int64_t size) {
    std::fprintf(stderr, "element %lld of a run of %lld\n", static_cast<long long>(index),
                 static_cast<long long>(size));
    std::abort();
}
#define KX4_IN_BOUNDS(index, first, last, size) \
    if ((index) < (first) || (index) > (last)) out_of_bounds(index, size)
#else
#define KX4_IN_BOUNDS(index, first, last, size) static_cast<void>(0)
#endif

/// A run of values that somebody else owns: v(i) is element i, 1 <= i <= v.size().
template <class T>
class View {
public:
    using value_type = std::remove_const_t<T>;
    using iterator = T*;
    using const_iterator = T*;

    View() = default;
    /// For platform/ and the entry, where zero-based pointers live.
    View(T* first, std::int64_t size) : data_(first), size_(size) {}
    operator View<const T>() const requires(!std::is_const_v<T>) { return {data_, size_}; }

    T& operator()(std::int64_t i) const {
        KX4_IN_BOUNDS(i, 1, size_, size_);
        return data_[i - 1];
    }
    std::int64_t size() const { return size_; }
    bool empty() const { return size_ == 0; }

    /// The tail that begins with element i; empty for i = size() + 1.
    View from(std::int64_t i) const {
        KX4_IN_BOUNDS(i, 1, size_ + 1, size_);
        return {data_ + (i - 1), size_ - (i - 1)};
    }
    /// `count` elements, the first of them element i.
    View part(std::int64_t i, std::int64_t count) const {
        KX4_IN_BOUNDS(i + count - 1, i - 1, size_, size_);
        return {from(i).data_, count};
    }

    T* begin() const { return data_; }
    T* end() const { return data_ + size_; }
    T* data() const { return data_; }

private:
    T* data_ = nullptr;
    std::int64_t size_ = 0;
};

/// Owns its values, grows and keeps its contents. New elements are not set, and their memory is not touched,
/// unless a value for them is given. Throws std::bad_alloc, for a length beyond its range too.
template <class T>
class Array {
    static_assert(std::is_trivially_copyable_v<T>);

public:
    using value_type = T;
    using iterator = T*;
    using const_iterator = const T*;

    Array() = default;
    explicit Array(std::int64_t size) { resize(size); }
    Array(std::int64_t size, T value) {
        if (size == 0) return;
        if (is_zero(value)) {  // zeroed pages cost nothing until they are used
            data_ = static_cast<T*>(std::calloc(checked(size), sizeof(T)));
            if (!data_) throw std::bad_alloc();
            size_ = capacity_ = size;
        } else {
            resize(size);
            fill(value);
        }
    }
    Array(std::initializer_list<T> values) {
        resize(static_cast<std::int64_t>(values.size()));
        if (size_) std::memcpy(data_, values.begin(), values.size() * sizeof(T));
    }
    explicit Array(View<const T> other) {
        resize(other.size());
        if (size_) std::memcpy(data_, other.data(), size_ * sizeof(T));
    }
    Array(const Array& other) : Array(View<const T>(other)) {}
    Array(Array&& other) noexcept { swap(other); }
    Array& operator=(Array other) noexcept {
        swap(other);
        return *this;
    }
    ~Array() { give_back_memory(data_); }

    T& operator()(std::int64_t i) {
        KX4_IN_BOUNDS(i, 1, size_, size_);
        return data_[i - 1];
    }
    const T& operator()(std::int64_t i) const {
        KX4_IN_BOUNDS(i, 1, size_, size_);
        return data_[i - 1];
    }
    std::int64_t size() const { return size_; }
    bool empty() const { return size_ == 0; }

    operator View<T>() { return {data_, size_}; }
    operator View<const T>() const { return {data_, size_}; }
    View<T> from(std::int64_t i) { return View<T>(*this).from(i); }
    View<const T> from(std::int64_t i) const { return View<const T>(*this).from(i); }
    View<T> part(std::int64_t i, std::int64_t count) { return View<T>(*this).part(i, count); }
    View<const T> part(std::int64_t i, std::int64_t count) const { return View<const T>(*this).part(i, count); }

    /// Longer or shorter; the elements that stay keep their values, new ones are not set.
    void resize(std::int64_t size) {
        if (size > capacity_) {
            const std::int64_t generous = capacity_ ? std::max(size, capacity_ + capacity_ / 2) : size;
            T* moved = static_cast<T*>(resize_memory(data_, checked(generous) * sizeof(T)));
            if (!moved) throw std::bad_alloc();
            data_ = moved;
            capacity_ = generous;
        }
        if (size < 0) throw std::bad_alloc();
        size_ = size;
    }
    /// Makes room for a length that is to be expected; its memory is not touched.
    void reserve(std::int64_t size) {
        const std::int64_t kept = size_;
        resize(std::max(size, kept));
        size_ = kept;
    }
    void append(T value) {
        resize(size_ + 1);
        data_[size_ - 1] = value;
    }
    void fill(T value) {
        for (T& element : *this) element = value;
    }
    /// Gives the memory back.
    void release() { *this = Array(); }

    void swap(Array& other) noexcept {
        std::swap(data_, other.data_);
        std::swap(size_, other.size_);
        std::swap(capacity_, other.capacity_);
    }
    T* begin() { return data_; }
    T* end() { return data_ + size_; }
    const T* begin() const { return data_; }
    const T* end() const { return data_ + size_; }
    T* data() { return data_; }
    const T* data() const { return data_; }

    friend bool operator==(const Array& a, const Array& b) {
        if (a.size_ != b.size_) return false;
        for (std::int64_t i = 0; i < a.size_; ++i)
            if (!(a.data_[i] == b.data_[i])) return false;
        return true;
    }

private:
    static std::size_t checked(std::int64_t size) {
        if (size < 0 || size > std::numeric_limits<std::int64_t>::max() / static_cast<std::int64_t>(sizeof(T)))
            throw std::bad_alloc();
        return static_cast<std::size_t>(size);
    }
    static bool is_zero(const T& value) {
        const unsigned char zero[sizeof(T)] = {};
        return std::memcmp(&value, zero, sizeof(T)) == 0;
    }

    T* data_ = nullptr;
    std::int64_t size_ = 0;
    std::int64_t capacity_ = 0;
};

using ints = View<int>;
using reals = View<double>;
using cints = View<const int>;
using creals = View<const double>;

/// Gives the memory of several arrays back.
template <class... Arrays>
void release(Arrays&... arrays) {
    (arrays.release(), ...);
}

/// A count, as far as an int holds it.
inline int saturated(std::int64_t count) {
    return static_cast<int>(std::min<std::int64_t>(count, std::numeric_limits<int>::max()));
}

}  // namespace torvenix
