#pragma once

#include <string>
#include <variant>

namespace Base {

/// Error message, and where the error is: a file, a line, an address.
struct Error {
    std::string text;
    std::string place;

    /// Returns "place: text", or only the text.
    std::string ToText() const;
    /// Returns the same error with an outer place before its own: "texts.json: line 3".
    Error Within(const std::string& outerPlace) const;
};

/// Return value of functions that can fail: a value or an error. Reading the value of a failed result throws.
template <class T = void>
class [[nodiscard]] Result {
public:
    Result(T value) : state(std::in_place_index<0>, std::move(value)) {}
    Result(Error error) : state(std::in_place_index<1>, std::move(error)) {}

    explicit operator bool() const { return state.index() == 0; }
    T& operator*() & { return Value(); }
    T operator*() && { return std::move(Value()); }
    const T& operator*() const& { return const_cast<Result*>(this)->Value(); }
    T* operator->() { return &Value(); }
    const T* operator->() const { return &**this; }

    const Error& GetError() const { return std::get<1>(state); }

private:
    T& Value();
    std::variant<T, Error> state;
};

/// For functions that return no value. `return {};` means success.
template <>
class [[nodiscard]] Result<void> : public Result<std::monostate> {
public:
    Result() : Result<std::monostate>(std::monostate()) {}
    Result(Error error) : Result<std::monostate>(std::move(error)) {}
};

namespace Detail {
[[noreturn]] void ThrowForMissingValue(const Error& error);
}

template <class T>
T& Result<T>::Value() {
    if (!*this) Detail::ThrowForMissingValue(GetError());
    return *std::get_if<0>(&state);
}

} // namespace Base
