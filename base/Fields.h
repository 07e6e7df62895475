#pragma once

#include "base/Math.h"
#include "base/Numbers.h"
#include "base/Result.h"
#include "base/TypeName.h"

#include <cmath>
#include <cstdint>
#include <limits>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

namespace Base {

class Curve;
class DateTime;
class EnumNames;
class Fields;
class Gradient;
class TimeSpan;
template <class T>
class NamedClasses;

enum class FieldKind : std::uint8_t {
    Bool,
    Integer,
    Real,
    Text,
    TextForm, // TextFormType
    Vector2,
    Vector3,
    Vector4,
    Quaternion,
    Color,
    Rect,
    Date,
    Span,
    Curve,
    Gradient,
    Record,    // RecordType
    List,      // ListType
    Map,       // MapType
    Holder,    // HolderType
    Reference, // to an object or component of the same tree; the engine's
    Asset,     // to something in the content; the engine's
};

/// What is known of the type of a field, so that one reader, one writer and one copier serve every class.
class FieldType {
public:
    const FieldKind kind;

    virtual void Copy(const void* from, void* to) const = 0;

protected:
    constexpr explicit FieldType(FieldKind kind) : kind(kind) {}
    ~FieldType() = default;
};

/// Truth values, whole numbers, enums and floating point numbers.
class NumberType : public FieldType {
public:
    virtual double Real(const void* field) const = 0;
    virtual std::int64_t Integer(const void* field) const = 0;
    virtual void SetReal(void* field, double value) const = 0;
    virtual void SetInteger(void* field, std::int64_t value) const = 0;
    /// The names of an enum's values, or none.
    virtual const EnumNames* Names() const { return nullptr; }

protected:
    using FieldType::FieldType;
    ~NumberType() = default;
};

/// A value that is written as a text: its class has ToText() and a static FromText(), which answers an optional one.
class TextFormType : public FieldType {
public:
    virtual std::string ToText(const void* field) const = 0;
    /// Answers false, and changes nothing, when the text is no such value.
    virtual bool FromText(void* field, std::string_view text) const = 0;

protected:
    using FieldType::FieldType;
    ~TextFormType() = default;
};

class RecordType : public FieldType {
public:
    virtual std::string_view ClassName() const = 0;
    virtual void Describe(void* record, Fields& fields) const = 0;
    /// Gives the record a chance to compute what follows from its fields.
    virtual void Loaded(void* record) const = 0;
    /// What its class says of fields that have to fit each other: `Base::Result<> Check() const`.
    virtual Result<> Check(const void* record) const = 0;

protected:
    using FieldType::FieldType;
    ~RecordType() = default;
};

class ListType : public FieldType {
public:
    virtual const FieldType& Element() const = 0;
    virtual std::size_t Size(const void* list) const = 0;
    /// Answers false when the list has a fixed size that is another one.
    virtual bool Resize(void* list, std::size_t size) const = 0;
    virtual void* At(void* list, std::size_t index) const = 0;

protected:
    using FieldType::FieldType;
    ~ListType() = default;
};

/// A map with texts, whole numbers or enums as keys. Seen from outside the keys are texts.
class MapType : public FieldType {
public:
    virtual const FieldType& Value() const = 0;
    virtual void ForEach(void* map, void (*visit)(void* context, const std::string& key, void* value),
                         void* context) const = 0;
    virtual void Clear(void* map) const = 0;
    /// The value under this key, made when it is missing; none when the text is no key.
    virtual void* At(void* map, std::string_view key) const = 0;

protected:
    using FieldType::FieldType;
    ~MapType() = default;
};

/// An optional value or a pointer that owns what it points to. Where the class has named classes below it (see
/// NamedClasses), the content may be of any of them.
class HolderType : public FieldType {
public:
    virtual const FieldType& Content() const = 0;
    virtual void* Get(void* holder) const = 0;
    virtual void Clear(void* holder) const = 0;
    /// New content; none when no class has this name.
    virtual void* Make(void* holder, std::string_view className) const = 0;
    virtual std::string_view ClassName(const void* holder) const = 0;

protected:
    using FieldType::FieldType;
    ~HolderType() = default;
};

namespace Detail {
template <class T>
struct FieldTypeFor;
}

/// The one description of T as the type of a field.
template <class T>
inline constexpr typename Detail::FieldTypeFor<T>::Type fieldType{};

/// What a description says of a field besides its name.
struct FieldMarks {
    /// The name it had once; still read.
    const char* was = nullptr;
    /// Its absence from a text or a template is an error, and so is none as its value.
    bool required = false;
    /// The least and the greatest number that it takes. A length of time counts in seconds; a text, list or map by its
    /// size.
    double atLeast = -std::numeric_limits<double>::infinity(), atMost = std::numeric_limits<double>::infinity();
    bool HasRange() const { return std::isfinite(atLeast) || std::isfinite(atMost); }
    bool stored = true;
    /// Its name in the remote form of a config, where it belongs to that, and its place: lower ones come first.
    const char* remote = nullptr;
    int remoteOrder = -1;
    /// Filled when a template is loaded with all that is found below the object.
    bool collected = false;
    /// The name or path of the child object that it refers to, where that is not the field's own name; "." is the same
    /// object. Stand-ins are built so, and templates need not mention the field then.
    const char* child = nullptr;
    /// For a stand-in: the length of a list.
    int count = 1;
    /// For the stand-in of an animator: its clips, their seconds and the actions they call: "Open 0.4 OnOpened, Idle".
    const char* clips = nullptr;
};

/// The argument of an action that a clip event or a button in a template calls.
struct ActionArgument {
    std::string_view text;
    double number = 0;
};

/// An operation that content may call by name.
struct FieldAction {
    void* owner;
    void (*call)(void* owner, const ActionArgument& argument);
};

/// Receives the description of a class, field by field. Each class with data describes itself once, and that serves
/// JSON in both directions, templates, copies, remote values, clips and stand-ins.
class Fields {
public:
    template <class T>
    Fields& operator()(const char* name, T& field, const FieldMarks& marks = {}) {
        Field(name, const_cast<std::remove_const_t<T>*>(&field), fieldType<std::remove_const_t<T>>, marks);
        return *this;
    }

    /// One that the server may set, under the same name.
    template <class T>
    Fields& Remote(const char* name, T& field, FieldMarks marks = {}) {
        marks.remote = name;
        return (*this)(name, field, marks);
    }

    /// `f.Action<&Popup::Close>("Close", this)`. The method takes nothing, a text or a number.
    template <auto method, class Owner>
    Fields& Action(const char* name, Owner* owner) {
        Action(name, FieldAction{owner, [](void* object, const ActionArgument& argument) {
                                     auto& self = *static_cast<Owner*>(object);
                                     if constexpr (std::is_invocable_v<decltype(method), Owner&>)
                                         (self.*method)();
                                     else if constexpr (std::is_invocable_v<decltype(method), Owner&, std::string>)
                                         (self.*method)(std::string(argument.text));
                                     else
                                         (self.*method)(argument.number);
                                 }});
        return *this;
    }

protected:
    ~Fields() = default;

    virtual void Field(const char* name, void* field, const FieldType& type, const FieldMarks& marks) = 0;
    virtual void Action(const char* /*name*/, const FieldAction& /*action*/) {}
};

/// Calls `visit(name, field, type, marks)` for each field that `describe(fields)` lists.
template <class Visit>
class FieldVisitor final : public Fields {
public:
    explicit FieldVisitor(Visit visit) : visit(std::move(visit)) {}

private:
    void Field(const char* name, void* field, const FieldType& type, const FieldMarks& marks) override {
        visit(name, field, type, marks);
    }
    Visit visit;
};

/// Calls `visit(context, type, field)` for all that stands in a field, down to what has no parts that are described.
void ForEachPart(const FieldType& type, void* field, void (*visit)(void* context, const FieldType& type, void* part),
                 void* context);

template <class Visit>
void ForEachPart(const FieldType& type, void* field, Visit visit) {
    ForEachPart(
        type, field, [](void* context, const FieldType& t, void* part) { (*static_cast<Visit*>(context))(t, part); },
        &visit);
}

/// Copies all described fields of a record, also those of the class that it really is.
void CopyFields(const RecordType& type, const void* from, void* to);

/// A field and what is known of it; none when there is no such field.
struct FoundField {
    void* field = nullptr;
    const FieldType* type = nullptr;

    explicit operator bool() const { return field != nullptr; }
};

/// Goes down a path such as "colors.0.a", by present and old names.
FoundField FindField(FoundField from, std::string_view path);

template <class Record>
FoundField FindField(Record& record, std::string_view path) {
    return FindField({&record, &fieldType<Record>}, path);
}

} // namespace Base

/// FIELDS(f, width, height) is f("width", width)("height", height). Not for saves: who renames a member loses them.
#define FIELDS(f, ...) f FIELDS_4(FIELDS_NEXT(__VA_ARGS__))
#define FIELDS_NEXT(field, ...) (#field, field) __VA_OPT__(FIELDS_AGAIN FIELDS_PARENTHESES(__VA_ARGS__))
#define FIELDS_AGAIN() FIELDS_NEXT
#define FIELDS_PARENTHESES ()
/// The same for fields that the server may set: REMOTE_FIELDS(f, Rewards) is f.Remote("Rewards", Rewards).
#define REMOTE_FIELDS(f, ...) f FIELDS_4(REMOTE_FIELDS_NEXT(__VA_ARGS__))
#define REMOTE_FIELDS_NEXT(field, ...)                                                                                 \
    .Remote(#field, field) __VA_OPT__(REMOTE_FIELDS_AGAIN FIELDS_PARENTHESES(__VA_ARGS__))
#define REMOTE_FIELDS_AGAIN() REMOTE_FIELDS_NEXT
#define FIELDS_4(...) FIELDS_3(FIELDS_3(FIELDS_3(FIELDS_3(__VA_ARGS__))))
#define FIELDS_3(...) FIELDS_2(FIELDS_2(FIELDS_2(FIELDS_2(__VA_ARGS__))))
#define FIELDS_2(...) FIELDS_1(FIELDS_1(FIELDS_1(FIELDS_1(__VA_ARGS__))))
#define FIELDS_1(...) __VA_ARGS__

#include "base/FieldTypes.inl"
