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

// Stores data in a fixed order of fields, without their names. A record lists its fields once, in `Serialize`; the
// same list writes it, reads it, and copies, compares and hashes it.
//
//     struct CellPosition {                                     // a value: its fields stand inline
//         std::int32_t x = 0, y = 0;
//         void Serialize(IOrderedSerializer& s) { s.AddAny(x, y); }
//     };
//
//     class ChipData : public DataClass<ChipData> {             // a class: held by std::shared_ptr, may be derived
//     public:
//         static constexpr std::string_view Guid = "3C0B0B5E-…"; // names it in stored data
//         Color color;
//         std::vector<std::shared_ptr<ICellObjectData>> inside;
//
//         void Serialize(IOrderedSerializer& s) override { s.AddAny(color, inside); }
//     };
//
// `DataClasses::Add<ChipData>()` makes it known to the reader of stored data.
namespace OrderedSerializer {

class IOrderedSerializer;
struct ClassInfo;

/// Base class of objects that are stored by reference. A class must not inherit it more than once.
class IDataStruct {
public:
    virtual ~IDataStruct() = default;
    /// When writing, must leave the object unchanged, because other threads may read it.
    virtual void Serialize(IOrderedSerializer& s) = 0;
    virtual const ClassInfo& Class() const = 0;
};

/// Object that is stored with a version number. When it is read, `Serialize` gets the stored one from the serializer's
/// `Version()`.
class IVersionedData : public IDataStruct {
public:
    /// Returns the version in which this object is written.
    virtual std::uint8_t Version() const { return 0; }
};

/// Describes a concrete class to the serializer.
struct ClassInfo {
    std::string_view guid; // empty: can be copied, not stored
    const std::type_info& type;
    bool isVersioned;
    std::shared_ptr<IDataStruct> (*make)();               // null without a default constructor
    mutable std::atomic<const void*> lastField = nullptr; // cache: the last field type that this class fits
};

/// Returns the Guid of T. A Guid that T only inherits does not count: its objects would be read as those of the base
/// class.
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

/// Creates an object in one piece of memory with its reference count, like std::make_shared, but with less code per
/// class.
std::shared_ptr<IDataStruct> MakeObject(std::size_t size, IDataStruct* (*construct)(void* memory));

template <class T>
constexpr auto MakerOf() -> std::shared_ptr<IDataStruct> (*)() {
    static_assert(alignof(T) <= __STDCPP_DEFAULT_NEW_ALIGNMENT__);
    if constexpr (!std::is_default_constructible_v<T>)
        return nullptr;
    else if constexpr (requires(T & object) { object.weak_from_this(); }) // which needs std::make_shared to work
        return [] { return std::shared_ptr<IDataStruct>(std::make_shared<T>()); };
    else
        return [] { return MakeObject(sizeof(T), [](void* memory) -> IDataStruct* { return new (memory) T(); }); };
}

template <class T>
inline constinit const ClassInfo classInfo{GuidOf<T>(), typeid(T), std::derived_from<T, IVersionedData>, MakerOf<T>()};

/// Base class of concrete data classes. `Contract` is the interface that Self implements, or the class that it extends.
template <class Self, std::derived_from<IDataStruct> Contract = IVersionedData>
class DataClass : public Contract {
public:
    using ExtendedClass = Contract;
    using Contract::Contract;
    const ClassInfo& Class() const override { return classInfo<Self>; }
};

/// Defines how values of type T are serialized. Specialise it for types that can't have a `Serialize` function.
template <class T>
struct SerializerExtension;

/// Receives all fields of a record in `Serialize`. Writers read the fields, readers fill them.
class IOrderedSerializer {
public:
    virtual ~IOrderedSerializer() = default;

    bool IsWriter() const { return isWriter; }

    /// Returns the version of the innermost versioned object that is being written or read.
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

    /// Adds an enum as its underlying type.
    template <class T>
    requires std::is_enum_v<T>
    void Add(T& value) {
        auto number = static_cast<std::underlying_type_t<T>>(value);
        Add(number);
        if (!isWriter) value = static_cast<T>(number);
    }

    /// Adds the fields of a value, inline.
    template <class T>
    void AddStruct(T& value) {
        value.Serialize(*this);
    }

    /// Adds the fields of a value that has a version of its own. The version is stored first, and is returned by
    /// `Version()` while the fields are added.
    template <class T>
    void AddVersionedStruct(T& value) {
        const std::uint8_t outerVersion = version;
        std::uint8_t valueVersion = isWriter ? value.Version() : 0;
        Add(valueVersion);
        version = valueVersion;
        value.Serialize(*this);
        version = outerVersion;
    }

    /// Adds an object of class T or a derived one, or null.
    template <std::derived_from<IDataStruct> T>
    void AddClass(std::shared_ptr<T>& value) {
        static constexpr FieldType type{
            [](const IDataStruct& object) { return dynamic_cast<const T*>(&object) != nullptr; },
            [](void* field, std::shared_ptr<IDataStruct>&& object) {
                *static_cast<std::shared_ptr<T>*>(field) = std::static_pointer_cast<T>(std::move(object));
            }};
        AddReference(value.get(), {&value, &type});
    }

    /// Like AddClass(), for a field that must not be null: if the data has no object, a reader creates a new one.
    template <std::derived_from<IDataStruct> T>
    void AddRequired(std::shared_ptr<T>& value) {
        AddClass(value);
        if (!isWriter && !value) value = std::make_shared<T>();
    }

    /// Adds values of all types above, and collections of them.
    template <class... T>
    void AddAny(T&... values) {
        (SerializerExtension<T>::Add(*this, values), ...);
    }

    /// Adds the number of elements of a collection, or -1 for a null collection. Returns the stored number.
    int AddCount(int count = 0);
    /// Like AddCount(), for reading sets: a negative number gives an empty set instead of an error.
    int AddCountOfSet();
    /// Protects readers against damaged counts. Must be called before each element of a collection. Throws if no data
    /// is left, or if the previous element took no data and `remainingElements` is greater than Remaining().
    /// `remainingData` keeps state between the calls, and must be 0 before the first one.
    void ExpectElements(int remainingElements, std::size_t& remainingData) const;

protected:
    /// Access to a std::shared_ptr<T> without knowing T.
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

    /// Writes `object`, or reads an object into `field`.
    virtual void AddReference(IDataStruct* object, Field field) = 0;

    /// Returns how much data is left: an upper limit for the number of elements.
    virtual std::size_t Remaining() const = 0;

    std::uint8_t version = 0;

private:
    const bool isWriter;
};

/// Value with fields and a version of its own, which is stored inline.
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

/// Access to the elements of a kind of container. Further kinds are in serializer/Collections.h.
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
        s.AddAny(const_cast<Stored&>(element)); // writers don't change it
        if (collection.size() != count) throw std::logic_error("A collection was changed while it was written");
    }
}

template <IsCollection T>
void ReadElements(IOrderedSerializer& s, T& collection, int count) {
    collection = T();
    if constexpr (requires { Collection<T>::Reserve; })
        Collection<T>::Reserve(collection, std::clamp(count, 0, 1024)); // a damaged file may claim any count
    std::size_t remainingData = 0;
    for (int i = 0; i < count; ++i) {
        s.ExpectElements(count - i, remainingData);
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

/// Replaces a collection that may be null by an empty one, and returns that.
template <IsCollection T>
T& Renew(std::optional<T>& collection) {
    return collection.emplace();
}
template <IsCollection T>
T& Renew(std::shared_ptr<T>& collection) {
    collection = std::make_shared<T>();
    return *collection;
}

/// Collection that may be null: a std::optional, or a std::shared_ptr if several holders share it. A shared collection
/// is stored once for each holder, and is no longer shared after reading.
template <class T>
requires requires(T& collection) { Renew(collection); }
struct SerializerExtension<T> {
    static void Add(IOrderedSerializer& s, T& collection) {
        if (s.IsWriter()) {
            if (collection)
                WriteElements(s, *collection);
            else
                s.AddCount(-1);
        } else if (const int count = ReadCount<std::remove_reference_t<decltype(*collection)>>(s); count < 0)
            collection.reset();
        else
            ReadElements(s, Renew(collection), count);
    }
};

/// Returns a copy of an object, as if it was written and read again: fields that are not stored have their defaults,
/// and inner objects are copied, too.
std::shared_ptr<IDataStruct> CopyObject(const IDataStruct& source);

template <std::derived_from<IDataStruct> T>
std::shared_ptr<T> CopyClass(const T& source) {
    return std::static_pointer_cast<T>(CopyObject(source));
}

/// True if both objects have the same class and the same stored data.
bool AreEqual(const IDataStruct& a, const IDataStruct& b);

/// Returns a hash of the stored data, which is the same on every machine.
std::uint64_t Hash(const IDataStruct& object);

} // namespace OrderedSerializer
