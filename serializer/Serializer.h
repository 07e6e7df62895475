#pragma once

#include <algorithm>
#include <atomic>
#include <concepts>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

/// Stores data in a fixed order of fields, without their names. A record lists its fields once, in `Serialize`; the
/// same list writes it, reads it, and copies, compares and hashes it.
///
///     struct CellPosition {                                     // a value: its fields stand inline
///         std::int32_t x = 0, y = 0;
///         void Serialize(IOrderedSerializer& s) { s.AddAny(x, y); }
///     };
///
///     class ChipData : public DataClass<ChipData> {             // a class: held by std::shared_ptr, may be derived
///     public:
///         static constexpr std::string_view Guid = "3C0B0B5E-…"; // names it in stored data
///         Color color;
///         std::vector<std::shared_ptr<ICellObjectData>> inside;
///
///         void Serialize(IOrderedSerializer& s) override { s.AddAny(color, inside); }
///     };
///
/// `DataClasses::Add<ChipData>()` makes it known to the reader of stored data.
namespace OrderedSerializer {

class IOrderedSerializer;
struct ClassInfo;

/// What can be stored by reference. Derive from it once only along the bases of a class.
class IDataStruct {
public:
    virtual ~IDataStruct() = default;
    virtual void Serialize(IOrderedSerializer& s) = 0;
    virtual const ClassInfo& Class() const = 0;
};

/// Stored with a version byte ahead of its fields. `Serialize` finds it in the serializer's `Version()`.
class IVersionedData : public IDataStruct {
public:
    /// The layout in which this object is written.
    virtual std::uint8_t Version() const { return 0; }
};

/// What the serializer knows of a concrete class.
struct ClassInfo {
    std::string_view guid; // empty: can be copied, not stored
    const std::type_info& type;
    bool isVersioned;
    std::shared_ptr<IDataStruct> (*make)();               // null without a default constructor
    mutable std::atomic<const void*> lastField = nullptr; // the type of field that was last found to suit it
};

/// That of the class which it extends does not count: what is stored would be read as one of those.
template <class T>
constexpr std::string_view GuidOf() {
    if constexpr (requires { T::Guid; }) {
        if constexpr (requires { T::ExtendedClass::Guid; })
            if (&T::Guid == &T::ExtendedClass::Guid) return {};
        return T::Guid;
    } else {
        return {};
    }
}

/// A new object in one piece of memory with the count of its holders. It does for all classes what std::make_shared
/// does for each anew.
std::shared_ptr<IDataStruct> MakeObject(std::size_t size, IDataStruct* (*construct)(void* place));

template <class T>
constexpr auto MakerOf() -> std::shared_ptr<IDataStruct> (*)() {
    static_assert(alignof(T) <= __STDCPP_DEFAULT_NEW_ALIGNMENT__);
    if constexpr (!std::is_default_constructible_v<T>)
        return nullptr;
    else if constexpr (requires(T & object) { object.weak_from_this(); })
        return [] { return std::shared_ptr<IDataStruct>(std::make_shared<T>()); };
    else
        return [] { return MakeObject(sizeof(T), [](void* place) -> IDataStruct* { return new (place) T(); }); };
}

template <class T>
inline constinit const ClassInfo classInfo{GuidOf<T>(), typeid(T), std::derived_from<T, IVersionedData>, MakerOf<T>()};

/// The base of a concrete data class, over the contract that it fulfils (or the class that it extends).
template <class Self, std::derived_from<IDataStruct> Contract = IVersionedData>
class DataClass : public Contract {
public:
    using ExtendedClass = Contract;
    using Contract::Contract;
    const ClassInfo& Class() const override { return classInfo<Self>; }
};

/// How values of type T go through a serializer. Specialise it for types that cannot have a `Serialize` of their own.
template <class T>
struct SerializerExtension;

/// What a record lists its fields to. A writer only looks at them, a reader fills them.
class IOrderedSerializer {
public:
    virtual ~IOrderedSerializer() = default;

    bool IsWriter() const { return isWriter; }

    /// The layout of the innermost versioned object that is being written or read.
    std::uint8_t Version() const { return version; }

    virtual void Add(bool& value) = 0;
    virtual void Add(std::uint8_t& value) = 0;
    virtual void Add(std::int8_t& value) = 0;
    virtual void Add(char16_t& value) = 0;
    virtual void Add(std::int16_t& value) = 0;
    virtual void Add(std::uint16_t& value) = 0;
    virtual void Add(std::int32_t& value) = 0;
    virtual void Add(std::uint32_t& value) = 0;
    virtual void Add(std::int64_t& value) = 0;
    virtual void Add(std::uint64_t& value) = 0;
    virtual void Add(float& value) = 0;
    virtual void Add(double& value) = 0;

    /// A text that may be null.
    virtual void Add(std::optional<std::string>& value) = 0;

    /// A text that is never null; a stored null reads as empty.
    virtual void Add(std::string& value) = 0;

    /// Stored as its underlying type.
    template <class T>
    requires std::is_enum_v<T>
    void Add(T& value) {
        auto number = static_cast<std::underlying_type_t<T>>(value);
        Add(number);
        if (!isWriter) value = static_cast<T>(number);
    }

    /// A value with fields of its own, inline.
    template <class T>
    void AddStruct(T& value) {
        value.Serialize(*this);
    }

    /// A value that says the layout in which it is written. That stands ahead of its fields, and among them `Version()`
    /// answers it.
    template <class T>
    void AddVersionedStruct(T& value) {
        const std::uint8_t outer = version;
        std::uint8_t own = isWriter ? value.Version() : 0;
        Add(own);
        version = own;
        value.Serialize(*this);
        version = outer;
    }

    /// An object of class T or of one derived from it, or null.
    template <std::derived_from<IDataStruct> T>
    void AddClass(std::shared_ptr<T>& value) {
        static constexpr FieldType type{
            [](const IDataStruct& object) { return dynamic_cast<const T*>(&object) != nullptr; },
            [](void* field, std::shared_ptr<IDataStruct>&& object) {
                *static_cast<std::shared_ptr<T>*>(field) = std::static_pointer_cast<T>(std::move(object));
            }};
        AddReference(value.get(), {&value, &type});
    }

    /// For a field that others count on: where the data has no object for it, a new one takes its place.
    template <std::derived_from<IDataStruct> T>
    void AddRequired(std::shared_ptr<T>& value) {
        AddClass(value);
        if (!isWriter && !value) value = std::make_shared<T>();
    }

    /// Anything: the above, and collections of them.
    template <class... T>
    void AddAny(T&... values) {
        (SerializerExtension<T>::Add(*this, values), ...);
    }

    /// Stands ahead of the elements of a collection: their number, or -1 where there is no collection. Answers what is
    /// stored.
    int AddCount(int count = 0);
    /// The same for a set that is read: one with a number below 0 is empty.
    int AddCountOfSet();
    /// A reader asks it before each element, while so many are due; `left` is what it said before the last one. Fails
    /// where the data has ended, and where more elements without a byte would come than there are bytes.
    void ExpectElements(int due, std::size_t& left) const;

protected:
    /// A std::shared_ptr<T>, for those who do not know T.
    struct FieldType {
        bool (*accepts)(const IDataStruct& object);
        void (*set)(void* field, std::shared_ptr<IDataStruct>&& object);
    };
    struct Field {
        void* address;
        const FieldType* type;

        void Set(std::shared_ptr<IDataStruct>&& object) const { type->set(address, std::move(object)); }
    };

    explicit IOrderedSerializer(bool isWriter) : isWriter(isWriter) {}

    /// A writer stores the object, a reader puts one into the field.
    virtual void AddReference(IDataStruct* object, Field field) = 0;

    /// No more elements than this can follow.
    virtual std::size_t Remaining() const = 0;

    std::uint8_t version = 0;

private:
    const bool isWriter;
};

/// One with fields of its own and a layout that may change.
template <class T>
concept IsVersionedStruct = !std::derived_from<T, IDataStruct> && requires(T & value, IOrderedSerializer& s) {
    value.Serialize(s);
    { value.Version() } -> std::same_as<std::uint8_t>;
};

template <class T>
inline constexpr bool isClassReference = false;
template <class T>
inline constexpr bool isClassReference<std::shared_ptr<T>> = std::derived_from<T, IDataStruct>;

template <class T>
struct SerializerExtension {
    static void Add(IOrderedSerializer& s, T& value) {
        if constexpr (isClassReference<T>)
            s.AddClass(value);
        else if constexpr (IsVersionedStruct<T>)
            s.AddVersionedStruct(value);
        else if constexpr (requires { value.Serialize(s); })
            s.AddStruct(value);
        else
            s.Add(value);
    }
};

/// How a kind of container gives and takes its elements. The other kinds stand in serializer/Collections.h.
template <class Container>
struct Collection;

/// For containers whose elements are stored in the order of iteration.
struct InOrder {
    static const auto& Elements(const auto& container) { return container; }
};

template <class T>
struct Collection<std::vector<T>> : InOrder {
    using Element = T;
    static void Reserve(std::vector<T>& list, int count) { list.reserve(count); }
    static void Insert(std::vector<T>& list, T&& element) { list.push_back(std::move(element)); }
};

template <class T>
concept IsCollection = requires {
    typename Collection<T>::Element;
};

template <IsCollection T>
int ReadCount(IOrderedSerializer& s) {
    if constexpr (requires { Collection<T>::IsSet; })
        return s.AddCountOfSet();
    else
        return s.AddCount();
}

template <IsCollection T>
void WriteElements(IOrderedSerializer& s, const T& collection) {
    using Stored = typename T::value_type;
    const std::size_t count = collection.size();
    s.AddCount(static_cast<int>(count));
    for (const Stored& element : Collection<T>::Elements(collection)) {
        s.AddAny(const_cast<Stored&>(element)); // a writer only looks at it
        if (collection.size() != count) throw std::logic_error("A collection was changed while it was written");
    }
}

template <IsCollection T>
void ReadElements(IOrderedSerializer& s, T& collection, int count) {
    collection = T();
    if constexpr (requires { Collection<T>::Reserve; })
        Collection<T>::Reserve(collection, std::clamp(count, 0, 1024)); // what is not there yet may never come
    std::size_t left = 0;
    for (int i = 0; i < count; ++i) {
        s.ExpectElements(count - i, left);
        typename Collection<T>::Element element{};
        s.AddAny(element);
        Collection<T>::Insert(collection, std::move(element));
    }
}

/// A collection that is never null; a stored null reads as empty.
template <IsCollection T>
struct SerializerExtension<T> {
    static void Add(IOrderedSerializer& s, T& collection) {
        if (s.IsWriter())
            WriteElements(s, collection);
        else
            ReadElements(s, collection, ReadCount<T>(s));
    }
};

template <IsCollection T>
T& Renew(std::optional<T>& collection) {
    return collection.emplace();
}
template <IsCollection T>
T& Renew(std::shared_ptr<T>& collection) {
    return *(collection = std::make_shared<T>());
}

/// A collection that may be null: std::optional, or std::shared_ptr where several holders share it while the program
/// runs. Stored, it belongs to each of them.
template <class T>
requires requires(T& collection) { Renew(collection); }
struct SerializerExtension<T> {
    static void Add(IOrderedSerializer& s, T& collection) {
        if (s.IsWriter())
            collection ? WriteElements(s, *collection) : void(s.AddCount(-1));
        else if (const int count = ReadCount<std::remove_reference_t<decltype(*collection)>>(s); count < 0)
            collection.reset();
        else
            ReadElements(s, Renew(collection), count);
    }
};

/// A new object of the same class that holds what writing this one and reading it back would give: fields that are not
/// stored have their defaults, and inner objects are copied too.
std::shared_ptr<IDataStruct> CopyObject(const IDataStruct& source);

template <std::derived_from<IDataStruct> T>
std::shared_ptr<T> CopyClass(const T& source) {
    return std::static_pointer_cast<T>(CopyObject(source));
}

/// Whether both would be stored alike.
bool AreEqual(const IDataStruct& a, const IDataStruct& b);

/// A digest of what would be stored, the same on every machine.
std::uint64_t Hash(const IDataStruct& object);

} // namespace OrderedSerializer
