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
    Span, // TimeSpan
    Curve,
    Gradient,
    Record,    // RecordType
    List,      // ListType
    Map,       // MapType
    Holder,    // HolderType
    Reference, // to an object or component of the same tree; defined by the engine
    Asset,     // to a content file; defined by the engine
};

/// Type of a field at run time. Subclasses give access to values of that type, so that one reader, one writer and one
/// copier serve all classes.
class FieldType {
public:
    const FieldKind kind;

    virtual void Copy(const void* from, void* to) const = 0;

protected:
    constexpr explicit FieldType(FieldKind kind) : kind(kind) {}
    ~FieldType() = default;
};

/// Booleans, integers, enums and floating point numbers.
class NumberType : public FieldType {
public:
    virtual double Real(const void* field) const = 0;
    virtual std::int64_t Integer(const void* field) const = 0;
    virtual void SetReal(void* field, double value) const = 0;
    virtual void SetInteger(void* field, std::int64_t value) const = 0;
    /// Returns the names of an enum's values, or null if the field is no enum.
    virtual const EnumNames* Names() const { return nullptr; }

protected:
    using FieldType::FieldType;
    ~NumberType() = default;
};

/// Values that are written as text. Their class has ToText() and a static FromText() that returns a std::optional.
class TextFormType : public FieldType {
public:
    virtual std::string ToText(const void* field) const = 0;
    /// Returns false, and leaves the field unchanged, if the text is invalid.
    virtual bool FromText(void* field, std::string_view text) const = 0;

protected:
    using FieldType::FieldType;
    ~TextFormType() = default;
};

/// Classes that list their fields in Describe().
class RecordType : public FieldType {
public:
    virtual std::string_view ClassName() const = 0;
    virtual void Describe(void* record, Fields& fields) const = 0;
    /// Calls the record's Loaded(), if it has one, to update what depends on its fields.
    virtual void Loaded(void* record) const = 0;
    /// Calls the record's `Base::Result<> Check() const`, if it has one, to validate fields that depend on each other.
    virtual Result<> Check(const void* record) const = 0;

protected:
    using FieldType::FieldType;
    ~RecordType() = default;
};

class ListType : public FieldType {
public:
    virtual const FieldType& Element() const = 0;
    virtual std::size_t Size(const void* list) const = 0;
    /// Returns false if the list has a fixed size other than `size`.
    virtual bool Resize(void* list, std::size_t size) const = 0;
    virtual void* At(void* list, std::size_t index) const = 0;

protected:
    using FieldType::FieldType;
    ~ListType() = default;
};

/// Maps with strings, integers or enums as keys. All functions here take and return keys as text.
class MapType : public FieldType {
public:
    virtual const FieldType& Value() const = 0;
    virtual void ForEach(void* map, void (*visit)(void* context, const std::string& key, void* value),
                         void* context) const = 0;
    virtual void Clear(void* map) const = 0;
    /// Returns the value of this key, and creates it if it is missing. Null if the text is no valid key.
    virtual void* At(void* map, std::string_view key) const = 0;

protected:
    using FieldType::FieldType;
    ~MapType() = default;
};

/// Optional values and owning pointers. If the content's class has NamedClasses, the pointer can hold an object of any
/// of these classes.
class HolderType : public FieldType {
public:
    virtual const FieldType& Content() const = 0;
    virtual void* Get(void* holder) const = 0;
    virtual void Clear(void* holder) const = 0;
    /// Replaces the content by a new object, and returns that. Null if there is no class of this name. Fields without
    /// named classes ignore the name.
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

/// The FieldType object of T.
template <class T>
inline constexpr typename Detail::FieldTypeFor<T>::Type fieldType{};

/// Options of a field, given in Describe() behind its name.
struct FieldMarks {
    /// Former name of the field, which is still read.
    const char* was = nullptr;
    /// Loading fails if the field is missing or null.
    bool required = false;
    /// Allowed range. Durations are compared in seconds; strings, lists and maps by their size.
    double atLeast = -std::numeric_limits<double>::infinity(), atMost = std::numeric_limits<double>::infinity();
    bool HasRange() const { return std::isfinite(atLeast) || std::isfinite(atMost); }
    bool stored = true; // false: neither read from nor written to JSON
    /// Name of the field in the config that the server sends, or null if the server cannot set it. When the game writes
    /// such a config, fields with a lower `remoteOrder` come first.
    const char* remote = nullptr;
    int remoteOrder = -1;
    /// When a template is loaded, the list is filled with all matching components of the object and its descendants.
    bool collected = false;
    /// Name or path of the child object that the field refers to, if that is not the field's own name; "." is the same
    /// object. Generated stand-ins for missing templates use this name, and templates can leave out the field.
    const char* child = nullptr;
    /// For stand-ins: length of a list.
    int count = 1;
    /// For stand-ins of animators: names of clips, such as "Open 0.4 OnOpened, Idle". A name may be followed by the
    /// clip's length in seconds, and by an action that is called at its end.
    const char* clips = nullptr;
};

/// Argument that a clip event or a button in a template passes to an action.
struct ActionArgument {
    std::string_view text;
    double number = 0;
};

/// Function that content can call by name.
struct FieldAction {
    void* owner;
    void (*call)(void* owner, const ActionArgument& argument);
};

/// Visitor of a class's fields. Each class with data lists its fields once, in `Describe(Fields&)`. This serves JSON in
/// both directions, templates, copies, remote configs, clips and stand-ins.
class Fields {
public:
    template <class T>
    Fields& operator()(const char* name, T& field, const FieldMarks& marks = {}) {
        Field(name, const_cast<std::remove_const_t<T>*>(&field), fieldType<std::remove_const_t<T>>, marks);
        return *this;
    }

    /// Adds a field that the server can set under the same name.
    template <class T>
    Fields& Remote(const char* name, T& field, FieldMarks marks = {}) {
        marks.remote = name;
        return (*this)(name, field, marks);
    }

    /// Adds an action: `f.Action<&Popup::Close>("Close", this)`. The method takes no argument, a std::string or a
    /// number.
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

/// Calls `visit(name, field, type, marks)` for each field of a Describe() that gets this visitor.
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

/// Calls `visit(context, type, field)` for all values inside of a field. Records, lists, maps and holders are entered
/// and not visited themselves.
void ForEachPart(const FieldType& type, void* field, void (*visit)(void* context, const FieldType& type, void* part),
                 void* context);

template <class Visit>
void ForEachPart(const FieldType& type, void* field, Visit visit) {
    ForEachPart(
        type, field, [](void* context, const FieldType& t, void* part) { (*static_cast<Visit*>(context))(t, part); },
        &visit);
}

/// Copies all described fields of a record, and calls Loaded() of the copy.
void CopyFields(const RecordType& type, const void* from, void* to);

/// Pointer to a field, with its type. Tests false if there is no such field.
struct FoundField {
    void* field = nullptr;
    const FieldType* type = nullptr;

    explicit operator bool() const { return field != nullptr; }
};

/// Finds a field by a path such as "colors.0.a". Former names of fields work, too.
FoundField FindField(FoundField from, std::string_view path);

template <class Record>
FoundField FindField(Record& record, std::string_view path) {
    return FindField({&record, &fieldType<Record>}, path);
}

} // namespace Base

/// FIELDS(f, width, height) is f("width", width)("height", height). Do not use it for saves: renaming a member would
/// lose its saved value.
#define FIELDS(f, ...) f FIELDS_4(FIELDS_NEXT(__VA_ARGS__))
#define FIELDS_NEXT(field, ...) (#field, field) __VA_OPT__(FIELDS_AGAIN FIELDS_PARENTHESES(__VA_ARGS__))
#define FIELDS_AGAIN() FIELDS_NEXT
#define FIELDS_PARENTHESES ()
/// Like FIELDS, for fields that the server can set: REMOTE_FIELDS(f, Rewards) is f.Remote("Rewards", Rewards).
#define REMOTE_FIELDS(f, ...) f FIELDS_4(REMOTE_FIELDS_NEXT(__VA_ARGS__))
#define REMOTE_FIELDS_NEXT(field, ...)                                                                                 \
    .Remote(#field, field) __VA_OPT__(REMOTE_FIELDS_AGAIN FIELDS_PARENTHESES(__VA_ARGS__))
#define REMOTE_FIELDS_AGAIN() REMOTE_FIELDS_NEXT
#define FIELDS_4(...) FIELDS_3(FIELDS_3(FIELDS_3(FIELDS_3(__VA_ARGS__))))
#define FIELDS_3(...) FIELDS_2(FIELDS_2(FIELDS_2(FIELDS_2(__VA_ARGS__))))
#define FIELDS_2(...) FIELDS_1(FIELDS_1(FIELDS_1(FIELDS_1(__VA_ARGS__))))
#define FIELDS_1(...) __VA_ARGS__

#include "base/FieldTypes.inl"
