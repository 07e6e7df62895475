#pragma once

#include <string>
#include <variant>

namespace Base {

/// What went wrong, and where: a file, a line, an address.
struct Error {
    std::string text;
    std::string place;

    /// "place: text"
    std::string ToText() const;
    /// The same error as told by one who knows more of the place: "line 3" within "texts.json".
    Error Within(const std::string& outerPlace) const;
};

/// The value that was asked for, or why there is none. To take a value that is not there is a broken promise and
/// throws.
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

/// For what only succeeds or fails: `return {};` is success.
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
