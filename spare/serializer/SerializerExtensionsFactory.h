#pragma once

#include "spare/serializer/AOTGuard.h"

#include <any>
#include <cmath>
#include <concepts>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <type_traits>
#include <utility>
#include <vector>

// Serializers that are created at run time: a host describes a type, and gets an object that reads and writes its
// values.
namespace OrderedSerializer {

/// Reads and writes the values of one type.
class ISerializerExtension {
public:
    virtual ~ISerializerExtension() = default;

    /// A container is a std::vector<std::any> of its elements; a dictionary has each key followed by its value, and a
    /// stack its top at the end. Null is an empty std::any.
    virtual void Add(IOrderedSerializer& s, std::any& value) const = 0;
    /// Returns whether two values are equal. A set keeps only one of them, and a dictionary rejects the second as a
    /// key.
    virtual bool AreEqual(const std::any& /*a*/, const std::any& /*b*/) const { return false; }
    /// Must be the same for equal values.
    virtual std::size_t Hash(const std::any& /*value*/) const { return 0; }
};

/// Extension for a type of the program. Numbers, texts and structs are equal if their values are, objects only to
/// themselves.
template <class T>
class ValueExtension final : public ISerializerExtension {
    using Stored = std::conditional_t<std::same_as<T, std::string>, std::optional<std::string>, T>;
    static constexpr bool mayBeNull = isClassReference<T> || std::same_as<Stored, std::optional<std::string>>;

public:
    void Add(IOrderedSerializer& s, std::any& value) const override {
        Stored stored{};
        if (s.IsWriter() && (!mayBeNull || value.has_value())) stored = std::any_cast<const T&>(value);
        s.AddAny(stored);
        if (s.IsWriter()) return;
        if constexpr (mayBeNull)
            if (!stored) return value.reset();
        if constexpr (std::same_as<T, std::string>)
            value = std::move(*stored);
        else
            value = std::move(stored);
    }

    bool AreEqual(const std::any& a, const std::any& b) const override {
        if (!a.has_value() || !b.has_value()) return a.has_value() == b.has_value();
        const T &one = std::any_cast<const T&>(a), &other = std::any_cast<const T&>(b);
        if constexpr (std::floating_point<T>)
            return one == other || (std::isnan(one) && std::isnan(other));
        else if constexpr (!IsCollection<T> && std::equality_comparable<T>)
            return one == other;
        else
            return false;
    }

    std::size_t Hash(const std::any& value) const override {
        if constexpr (!IsCollection<T> && requires(const T& of) { std::hash<T>()(of); }) {
            const T* const held = std::any_cast<T>(&value);
            if (held && *held == *held) return std::hash<T>()(*held); // not for NaN
        }
        return 0;
    }
};

/// Type as a host describes it: a type of the program, or a container of others.
struct RuntimeType {
    using Kind = ExtensionType::Kind;

    std::string Name;
    std::optional<Kind> ExtensionKind;  // empty for a plain value
    std::vector<RuntimeType> Arguments; // element types of a container
    int Rank = 1;                       // dimensions of an array
    bool IsReference = true;
    std::shared_ptr<const ISerializerExtension> (*MakeExtension)() = nullptr; // for types of the program only

    template <class T>
    static RuntimeType Of() {
        RuntimeType type;
        type.Name = ExtensionType::NameOf<T>();
        type.IsReference = isReference<T>;
        if constexpr (isClassReference<T>)
            type.ExtensionKind = Kind::DataClass;
        else if constexpr (requires(T & value, IOrderedSerializer & s) { value.Serialize(s); })
            type.ExtensionKind = Kind::DataStruct;
        type.MakeExtension = [] { return std::shared_ptr<const ISerializerExtension>(new ValueExtension<T>()); };
        return type;
    }
    static RuntimeType Container(Kind kind, std::vector<RuntimeType> arguments, int rank = 1);
};

enum class SerializerExtensionsFactoryMode : std::int32_t {
    JITMode = 0,
    AOTSafeMode = 1,   // arrays are the only containers
    AOTUnsafeMode = 2, // the guard checks each extension that is made
};

/// Creates the extension for each type once. Also remembers types for which there is none.
class SerializerExtensionsFactory final {
public:
    using Mode = SerializerExtensionsFactoryMode;
    using Registrar = void (*)(AOTGuard&);
    using Kind = ExtensionType::Kind;
    using Parts = std::vector<const ISerializerExtension*>;
    /// Creates the extension of a container from those of its elements, or of its keys and values.
    using Builder = std::function<std::shared_ptr<const ISerializerExtension>(Parts)>;

    /// Factory of the program, for callers without their own. It uses the guard of the program.
    static SerializerExtensionsFactory& Instance();

    /// Raised with the reason when a type can't have an extension. Not raised for containers without a builder.
    Base::SharedSignal<const RuntimeType&, const std::exception&> OnError;

    /// In AOTUnsafeMode, the first factory of a guard registers all prepared types there: those of the system and those
    /// of `registrars`.
    SerializerExtensionsFactory(Mode mode, AOTGuard& guard, std::span<const Registrar> registrars = {});

    /// Returns null if the type is not supported.
    const ISerializerExtension* Construct(const RuntimeType& type);

    // Add extensions for types of a host. They throw if the type has one already, if the mode has no such containers,
    // or if a container of the system has another number of parameters.

    template <class T>
    void Register0(std::shared_ptr<const ISerializerExtension> extension) {
        if (!extensions.emplace(ExtensionType::NameOf<T>(), std::move(extension)).second)
            throw std::invalid_argument("There is an extension for " + ExtensionType::NameOf<T>());
    }
    void Register1(Kind container, Builder builder) { Register(container, 1, std::move(builder)); }
    void Register2(Kind container, Builder builder) { Register(container, 2, std::move(builder)); }

private:
    template <class... T>
    void RegisterValues() {
        (Register0<T>(std::make_shared<ValueExtension<T>>()), ...);
    }
    void Register(Kind container, std::size_t arguments, Builder builder);
    std::shared_ptr<const ISerializerExtension> Make(const RuntimeType& type);

    const Mode mode;
    AOTGuard& guard;
    std::map<std::string, std::shared_ptr<const ISerializerExtension>, std::less<>> extensions;
    std::map<std::pair<Kind, std::size_t /*arguments*/>, Builder> builders;
};

} // namespace OrderedSerializer
