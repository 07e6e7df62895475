#pragma once

#include "base/Result.h"

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

namespace Engine {

/// JSON value. Members keep their order; whole numbers, other numbers and texts are different kinds. The functions that
/// return values never fail: what does not exist is Kind::None, and a value of another kind gives the default.
class Json {
public:
    enum class Kind : std::uint8_t { None, Bool, Integer, Real, Text, List, Object };
    struct Member;

    Json();
    Json(std::nullptr_t) : Json() {}
    Json(bool value);
    template <class Int>
    requires std::is_integral_v<Int> Json(Int number) : Json() {
        SetInteger(static_cast<std::int64_t>(number), std::is_signed_v<Int> || sizeof(Int) < 8);
    }
    Json(double value);
    /// Keeps the decimal digits of the float: 0.1f is written as 0.1.
    Json(float value);
    Json(std::string value);
    Json(std::string_view value) : Json(std::string(value)) {}
    Json(const char* value) : Json(std::string(value)) {}
    static Json List(std::vector<Json> entries = {});
    static Json Object(std::initializer_list<Member> members = {});

    Json(const Json& other);
    Json(Json&& other) noexcept;
    Json& operator=(const Json& other);
    Json& operator=(Json&& other) noexcept;
    ~Json();

    enum class Repeated : bool { LastCounts, FirstCounts };
    /// Comments are allowed. An error names its line.
    static Base::Result<Json> Parse(std::string_view text, Repeated repeated = Repeated::LastCounts);
    enum class Layout : bool { Compact, Indented };
    std::string ToText(Layout layout = Layout::Compact) const;

    Kind GetKind() const;
    bool IsNone() const { return GetKind() == Kind::None; }
    bool IsNumber() const { return GetKind() == Kind::Integer || GetKind() == Kind::Real; }
    bool IsText() const { return GetKind() == Kind::Text; }
    bool IsList() const { return GetKind() == Kind::List; }
    bool IsObject() const { return GetKind() == Kind::Object; }

    bool Bool(bool otherwise = false) const;
    /// Works for any number; cuts towards zero.
    std::int64_t Integer(std::int64_t otherwise = 0) const;
    double Real(double otherwise = 0) const;
    const std::string& Text() const;
    std::string Text(std::string_view otherwise) const { return IsText() ? Text() : std::string(otherwise); }

    /// Number of entries or members.
    std::size_t Size() const;
    const std::vector<Json>& Entries() const;
    const std::vector<Member>& Members() const;
    template <class Index>
    requires std::is_integral_v<Index>
    const Json& operator[](Index index) const { return Entry(static_cast<std::size_t>(index)); }
    /// Not redundant: without it, `json[0]` would be ambiguous for a value that is not const, since 0 is also a null
    /// `const char*`.
    template <class Index>
    requires std::is_integral_v<Index>
    const Json& operator[](Index index) { return Entry(static_cast<std::size_t>(index)); }
    const Json& operator[](std::string_view name) const;
    const Json& operator[](const char* name) const { return (*this)[std::string_view(name)]; }
    bool Has(std::string_view name) const;
    /// Finds a value by names and indices: "rooms.2.name".
    const Json& At(std::string_view path) const;

    /// Add(), Set(), Append() and the operator[] that returns a Json& turn None into a list or an object first. They
    /// throw if the value is of any other kind.
    Json& Add(Json entry);
    Json& Set(std::string_view name, Json member);
    /// Adds a member without a check whether the name exists already.
    Json& Append(std::string name, Json member);
    Json& operator[](std::string_view name);
    Json& operator[](const char* name) { return (*this)[std::string_view(name)]; }
    bool Remove(std::string_view name);
    /// Copies the members of another object into this one. If both have an object under a name, these are merged in the
    /// same way.
    void Merge(const Json& other);

    /// Line in the text that this was read from, or 0.
    std::uint32_t line = 0;

    friend bool operator==(const Json& a, const Json& b);

private:
    friend class JsonReader;
    friend class JsonWriter;

    void SetInteger(std::int64_t number, bool isSigned);
    Json* Find(std::string_view name) const;
    const Json& Entry(std::size_t index) const;

    std::variant<std::monostate, bool, std::int64_t, std::uint64_t, double, std::string, std::vector<Json>,
                 std::vector<Member>>
        value;
};

struct Json::Member {
    std::string name;
    Json value;
    friend bool operator==(const Member&, const Member&) = default;
};

} // namespace Engine
