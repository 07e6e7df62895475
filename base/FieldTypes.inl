// Chooses the FieldType of each C++ type. To support a further type, specialise FieldTypeFor.
#pragma once

namespace Base::Detail {

template <class T, FieldKind kindOfT>
class ValueFieldType final : public FieldType {
public:
    constexpr ValueFieldType() : FieldType(kindOfT) {}
    void Copy(const void* from, void* to) const override { *static_cast<T*>(to) = *static_cast<const T*>(from); }
};

template <class T>
class NumberFieldType final : public NumberType {
public:
    constexpr NumberFieldType() : NumberType(kindOfT) {}

    void Copy(const void* from, void* to) const override { *static_cast<T*>(to) = *static_cast<const T*>(from); }
    double Real(const void* field) const override { return static_cast<double>(Plain(field)); }
    std::int64_t Integer(const void* field) const override { return static_cast<std::int64_t>(Plain(field)); }
    void SetReal(void* field, double value) const override {
        if constexpr (std::is_same_v<T, bool> || std::is_floating_point_v<T>)
            *static_cast<T*>(field) = static_cast<T>(value);
        else
            *static_cast<T*>(field) = static_cast<T>(Truncate<decltype(Plain(field))>(value));
    }
    void SetInteger(void* field, std::int64_t value) const override {
        if constexpr (std::is_same_v<T, bool>)
            *static_cast<T*>(field) = value != 0;
        else
            *static_cast<T*>(field) = static_cast<T>(value);
    }
    const EnumNames* Names() const override {
        if constexpr (requires(T value) { EnumNamesOf(value); })
            return &EnumNamesOf(T());
        else
            return nullptr;
    }

private:
    static constexpr FieldKind kindOfT = std::is_same_v<T, bool>       ? FieldKind::Bool
                                         : std::is_floating_point_v<T> ? FieldKind::Real
                                                                       : FieldKind::Integer;
    static auto Plain(const void* field) {
        const T value = *static_cast<const T*>(field);
        if constexpr (std::is_enum_v<T>)
            return static_cast<std::underlying_type_t<T>>(value);
        else
            return value;
    }
};

template <class T>
class TextFormFieldType final : public TextFormType {
public:
    constexpr TextFormFieldType() : TextFormType(FieldKind::TextForm) {}

    void Copy(const void* from, void* to) const override { *static_cast<T*>(to) = *static_cast<const T*>(from); }
    std::string ToText(const void* field) const override { return static_cast<const T*>(field)->ToText(); }
    bool FromText(void* field, std::string_view text) const override {
        auto value = T::FromText(text);
        if (value) *static_cast<T*>(field) = *std::move(value);
        return bool(value);
    }
};

template <class T>
class RecordFieldType final : public RecordType {
public:
    constexpr RecordFieldType() : RecordType(FieldKind::Record) {}

    std::string_view ClassName() const override { return TypeName<T>(); }
    void Copy(const void* from, void* to) const override { CopyFields(*this, from, to); }
    void Describe(void* record, Fields& fields) const override { static_cast<T*>(record)->Describe(fields); }
    void Loaded(void* record) const override {
        if constexpr (requires(T& r) { r.Loaded(); }) static_cast<T*>(record)->Loaded();
    }
    Result<> Check(const void* record) const override {
        if constexpr (requires(const T& r) { r.Check(); }) return static_cast<const T*>(record)->Check();
        return {};
    }
};

/// Whether values of this type are copied by assignment. Records, lists, maps and holders are copied part by part
/// instead, because they may contain a std::unique_ptr.
template <class T>
inline constexpr bool IsPlain = fieldType<T>.kind < FieldKind::Record;

template <class T>
class ListFieldType final : public ListType {
    using Entry = std::remove_reference_t<decltype(std::declval<T&>()[0])>;

public:
    constexpr ListFieldType() : ListType(FieldKind::List) {}

    void Copy(const void* from, void* to) const override {
        if constexpr (IsPlain<Entry>) {
            *static_cast<T*>(to) = *static_cast<const T*>(from);
        } else {
            const std::size_t size = Size(from);
            Resize(to, 0);
            if (!Resize(to, size)) return;
            for (std::size_t i = 0; i < size; ++i) Element().Copy(At(const_cast<void*>(from), i), At(to, i));
        }
    }
    const FieldType& Element() const override { return fieldType<Entry>; }
    std::size_t Size(const void* list) const override { return static_cast<const T*>(list)->size(); }
    bool Resize(void* list, std::size_t size) const override {
        if constexpr (requires(T& l) { l.resize(size); }) static_cast<T*>(list)->resize(size);
        return Size(list) == size;
    }
    void* At(void* list, std::size_t index) const override { return &(*static_cast<T*>(list))[index]; }
};

std::string MapKeyToText(const FieldType& type, const void* key);
bool MapKeyFromText(const FieldType& type, std::string_view text, void* key);

template <class T>
class MapFieldType final : public MapType {
    using K = typename T::key_type;
    using V = typename T::mapped_type;

public:
    constexpr MapFieldType() : MapType(FieldKind::Map) {}

    void Copy(const void* from, void* to) const override {
        if constexpr (IsPlain<V>) {
            *static_cast<T*>(to) = *static_cast<const T*>(from);
        } else {
            Clear(to);
            for (auto& [key, value] : *static_cast<const T*>(from)) Value().Copy(&value, &(*static_cast<T*>(to))[key]);
        }
    }
    const FieldType& Value() const override { return fieldType<V>; }
    void ForEach(void* map, void (*visit)(void* context, const std::string& key, void* value),
                 void* context) const override {
        for (auto& entry : *static_cast<T*>(map))
            visit(context, MapKeyToText(fieldType<K>, &entry.first), &entry.second);
    }
    void Clear(void* map) const override { static_cast<T*>(map)->clear(); }
    void* At(void* map, std::string_view text) const override {
        K key{};
        return MapKeyFromText(fieldType<K>, text, &key) ? &(*static_cast<T*>(map))[key] : nullptr;
    }
};

template <class T>
class HolderFieldType final : public HolderType {
    using Content_ = std::remove_reference_t<decltype(*std::declval<T&>())>;
    static constexpr bool isOptional = requires(T& h) { h.has_value(); };
    static constexpr bool hasNames = [] {
        if constexpr (requires { Content_::Classes(); })
            return std::is_same_v<decltype(Content_::Classes()), const NamedClasses<Content_>&>;
        return false;
    }();

public:
    constexpr HolderFieldType() : HolderType(FieldKind::Holder) {}

    void Copy(const void* from, void* to) const override {
        void* const source = Get(const_cast<void*>(from));
        if (!source)
            Clear(to);
        else
            Content().Copy(source, Make(to, ClassName(from)));
    }
    const FieldType& Content() const override { return fieldType<Content_>; }
    void* Get(void* holder) const override {
        auto& h = *static_cast<T*>(holder);
        return h ? &*h : nullptr;
    }
    void Clear(void* holder) const override { static_cast<T*>(holder)->reset(); }
    void* Make(void* holder, std::string_view className) const override {
        auto& h = *static_cast<T*>(holder);
        if constexpr (isOptional)
            h.emplace();
        else if constexpr (hasNames)
            h = Content_::Classes().Make(className);
        else
            h = T(new Content_());
        return Get(holder);
    }
    std::string_view ClassName(const void* holder) const override {
        if constexpr (hasNames) {
            auto& h = *static_cast<const T*>(holder);
            if (h) return Content_::Classes().NameOf(*h);
        }
        return {};
    }
};

template <class T>
constexpr auto ChooseFieldType() {
    if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>)
        return std::type_identity<NumberFieldType<T>>();
    else if constexpr (requires(T& t, Fields& f) { t.Describe(f); })
        return std::type_identity<RecordFieldType<T>>();
    else if constexpr (requires(const T& t) {
                           t.ToText();
                           T::FromText(std::string_view());
                       })
        return std::type_identity<TextFormFieldType<T>>();
    else if constexpr (requires { typename T::mapped_type; })
        return std::type_identity<MapFieldType<T>>();
    else if constexpr (requires(T& t) {
                           t.reset();
                           *t;
                       })
        return std::type_identity<HolderFieldType<T>>();
    else if constexpr (requires(T& t) {
                           t.size();
                           t[0];
                       })
        return std::type_identity<ListFieldType<T>>();
    else
        static_assert(sizeof(T) == 0, "a field needs a Describe(Base::Fields&) or a type that Fields knows");
}

template <class T>
struct FieldTypeFor {
    using Type = typename decltype(ChooseFieldType<T>())::type;
};

template <class T, FieldKind kind>
struct ValueField {
    using Type = ValueFieldType<T, kind>;
};

template <>
struct FieldTypeFor<std::string> : ValueField<std::string, FieldKind::Text> {};
template <>
struct FieldTypeFor<Vector2> : ValueField<Vector2, FieldKind::Vector2> {};
template <>
struct FieldTypeFor<Vector3> : ValueField<Vector3, FieldKind::Vector3> {};
template <>
struct FieldTypeFor<Vector4> : ValueField<Vector4, FieldKind::Vector4> {};
template <>
struct FieldTypeFor<Quaternion> : ValueField<Quaternion, FieldKind::Quaternion> {};
template <>
struct FieldTypeFor<Color> : ValueField<Color, FieldKind::Color> {};
template <>
struct FieldTypeFor<Rect> : ValueField<Rect, FieldKind::Rect> {};
template <>
struct FieldTypeFor<DateTime> : ValueField<DateTime, FieldKind::Date> {};
template <>
struct FieldTypeFor<TimeSpan> : ValueField<TimeSpan, FieldKind::Span> {};
template <>
struct FieldTypeFor<Curve> : ValueField<Curve, FieldKind::Curve> {};
template <>
struct FieldTypeFor<Gradient> : ValueField<Gradient, FieldKind::Gradient> {};

} // namespace Base::Detail
