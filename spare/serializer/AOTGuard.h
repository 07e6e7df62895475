#pragma once

#include "base/Guid.h"
#include "base/SharedSignal.h"
#include "base/TypeKey.h"
#include "serializer/Collections.h"
#include "spare/serializer/DateTime.h"

#include <functional>
#include <mutex>
#include <set>
#include <string>
#include <tuple>

// Reports serializers that are created at run time but were not prepared, for hosts with such serializers, for example
// for records of scripts. Those of this program are all created by the compiler.
namespace OrderedSerializer {

/// Whether serializers that are created at run time hold a T by reference. That is so for texts, collections and
/// objects.
template <class T>
inline constexpr bool isReference = isClassReference<T> || IsCollection<T> || std::same_as<T, std::string> ||
                                    std::same_as<T, std::optional<std::string>> || requires(T& value) {
    Renew(value);
};

/// Type that a serializer handles, for example a list of numbers, or a dictionary from texts to objects. Hosts number
/// the kinds of their own containers from `Dictionary` + 1 on.
struct ExtensionType {
    enum class Kind : std::uint8_t { DataStruct, DataClass, Array, List, Queue, Stack, HashSet, Dictionary };

    Kind kind;
    std::string argument, second; // `second` is for dictionaries only
    bool isOverClass;             // the argument is a reference

    template <class T, class... Second>
    static ExtensionType Of(Kind kind) {
        return {kind, NameOf<T>(), (std::string() + ... + NameOf<Second>()), isReference<T>};
    }
    template <class T>
    static std::string NameOf() {
        return std::string(Base::TypeKey::Of<T>().Name());
    }
    friend bool operator<(const ExtensionType& a, const ExtensionType& b) {
        return std::tie(a.kind, a.argument, a.second) < std::tie(b.kind, b.argument, b.second);
    }
};

/// Knows the types that are registered, and reports others. Does nothing unless IsActive is set. Thread-safe.
class AOTGuard final {
public:
    /// Returns the guard of the program.
    static AOTGuard& Instance();

    std::atomic<bool> IsActive = false;
    /// Raised once for each type that is not registered.
    Base::SharedSignal<const ExtensionType&> OnFail;

    /// Calls `registerAll`, but only at the first call.
    void Prepare(const std::function<void()>& registerAll) { std::call_once(prepared, registerAll); }
    void RegisterType(const ExtensionType& type);
    void CheckType(const ExtensionType& type);

    /// Registers all containers of primitive types, identifiers, dates and objects.
    void RegisterDefaultTypes();
    /// Registers a struct, alone and in containers.
    template <class T>
    void RegisterDataStruct() {
        RegisterType(ExtensionType::Of<T>(ExtensionType::Kind::DataStruct));
        RegisterStruct<T>();
    }
    /// Registers the containers of a type, except dictionaries, but not the type itself.
    template <class T>
    void RegisterStruct() {
        using enum ExtensionType::Kind;
        for (const auto kind : {Array, List, Queue, Stack, HashSet}) RegisterType(ExtensionType::Of<T>(kind));
    }
    template <class Key, class Value>
    void RegisterKeyValuePair() {
        RegisterType(ExtensionType::Of<Key, Value>(ExtensionType::Kind::Dictionary));
    }

private:
    std::once_flag prepared;
    std::mutex mutex;
    std::recursive_mutex reportMutex; // recursive, because a subscriber may use serializers
    std::set<ExtensionType> registered, reported;
    /// Kinds that are registered for one class, which is enough for all classes.
    std::set<ExtensionType::Kind> registeredForClasses;
};

} // namespace OrderedSerializer
