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

/// For hosts that form their serializers at run time: they name a type, and get what carries its values.
namespace OrderedSerializer {

/// Carries the values of one type, in both directions.
class ISerializerExtension {
public:
    virtual ~ISerializerExtension() = default;

    /// A container holds its elements in a std::vector<std::any>, each entry of a dictionary as its key and then its
    /// value. A stack's last one lies on top. Whatever is null is an empty std::any.
    virtual void Add(IOrderedSerializer& s, std::any& value) const = 0;
    /// Whether a set keeps only one of them, and a dictionary refuses the second as a key.
    virtual bool AreEqual(const std::any& /*a*/, const std::any& /*b*/) const { return false; }
    /// The same for equal ones.
    virtual std::size_t Hash(const std::any& /*value*/) const { return 0; }
};

/// Numbers, texts and structs are equal by what they hold, objects only to themselves.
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
            if (held && *held == *held) return std::hash<T>()(*held); // not for what is no number
        }
        return 0;
    }
};

/// A type as such a host names it: one of the program's, or a container of others.
struct RuntimeType {
    using Kind = ExtensionType::Kind;

    std::string Name;
    std::optional<Kind> ExtensionKind;  // none for a plain value
    std::vector<RuntimeType> Arguments; // of a container
    int Rank = 1;                       // of an array
    bool IsReference = true;
    std::shared_ptr<const ISerializerExtension> (*MakeExtension)() = nullptr; // of a value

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
    AOTSafeMode = 1,   // no containers but arrays
    AOTUnsafeMode = 2, // the guard hears of each extension that is made
};

/// Makes each extension once, and remembers also the types that have none.
class SerializerExtensionsFactory final {
public:
    using Mode = SerializerExtensionsFactoryMode;
    using Registrar = void (*)(AOTGuard&);
    using Kind = ExtensionType::Kind;
    using Parts = std::vector<const ISerializerExtension*>;
    /// Makes what carries a container from what carries its elements, or its keys and values.
    using Builder = std::function<std::shared_ptr<const ISerializerExtension>(Parts)>;

    /// The one of the program, for whoever has none of his own. It reports to the guard of the program.
    static SerializerExtensionsFactory& Instance();

    /// Why there is no extension for a type.
    Base::SharedSignal<const RuntimeType&, const std::exception&> OnError;

    /// The first one that reports to a guard has it learn all that is prepared: by the system, and by these.
    SerializerExtensionsFactory(Mode mode, AOTGuard& guard, std::span<const Registrar> registrars = {});

    /// Null for a type that cannot be carried.
    const ISerializerExtension* Construct(const RuntimeType& type);

    // What carries types of a host's own. Those that are there already throw, and so do containers where there are
    // none, and those of the system with another number of parameters than theirs.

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
