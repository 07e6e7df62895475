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

/// For hosts that form their serializers at run time, such as for records of scripts: they hear which ones nobody has
/// prepared. Those of this program are made by the compiler, which misses none.
namespace OrderedSerializer {

/// Texts, collections and objects. Whoever forms serializers at run time holds all of them by reference.
template <class T>
inline constexpr bool isReference = isClassReference<T> || IsCollection<T> || std::same_as<T, std::string> ||
                                    std::same_as<T, std::optional<std::string>> || requires(T& value) {
    Renew(value);
};

/// What carries values of one type: a list of numbers, a dictionary from texts to objects. Hosts number the kinds of
/// their own containers beyond `Dictionary`.
struct ExtensionType {
    enum class Kind : std::uint8_t { DataStruct, DataClass, Array, List, Queue, Stack, HashSet, Dictionary };

    Kind kind;
    std::string argument, second; // a dictionary has two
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

/// Threads may share it. It learns and reports only while it is active.
class AOTGuard final {
public:
    /// The one of the program.
    static AOTGuard& Instance();

    std::atomic<bool> IsActive = false;
    /// Once for each type.
    Base::SharedSignal<const ExtensionType&> OnFail;

    /// Done once, by the first who has something to register.
    void Prepare(const std::function<void()>& registerAll) { std::call_once(prepared, registerAll); }
    void RegisterType(const ExtensionType& type);
    void CheckType(const ExtensionType& type);

    /// Every container over each of the primitive types, identifiers, dates and objects.
    void RegisterDefaultTypes();
    /// A value with fields of its own, alone and in containers.
    template <class T>
    void RegisterDataStruct() {
        RegisterType(ExtensionType::Of<T>(ExtensionType::Kind::DataStruct));
        RegisterStruct<T>();
    }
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
    std::mutex access;
    std::recursive_mutex reporting; // who hears of one may read on
    std::set<ExtensionType> known, unknown;
    std::set<ExtensionType::Kind> knownOverClasses; // one of those stands for all
};

} // namespace OrderedSerializer
