#pragma once

#include "base/Guid.h"
#include "base/SharedSignal.h"
#include "base/TypeKey.h"
#include "serializer/Collections.h"
#include "spare/serializer/DateTime.h"

#include <mutex>
#include <set>

/// For hosts that form their serializers at run time, such as for records of scripts: they hear which ones nobody has
/// prepared. Those of this program are made by the compiler, which misses none.
namespace OrderedSerializer {

/// Texts, collections and objects. Whoever forms serializers at run time holds all of them by reference.
template <class T>
inline constexpr bool isReference = isClassReference<T> || IsCollection<T> || std::same_as<T, std::string> ||
                                    std::same_as<T, std::optional<std::string>> || requires(T& value) {
    Renew(value);
};

/// What carries values of one type: a list of numbers, a dictionary from texts to objects.
struct ExtensionType {
    enum class Kind : std::uint8_t { DataStruct, DataClass, Array, List, Queue, Stack, HashSet, Dictionary };

    Kind kind;
    Base::TypeKey argument, second; // a dictionary has two
    bool isOverClass;               // the argument is a reference

    template <class T, class Second = void>
    static ExtensionType Of(Kind kind) {
        return {kind, Base::TypeKey::Of<T>(), Base::TypeKey::Of<Second>(), isReference<T>};
    }
    friend bool operator<(const ExtensionType& a, const ExtensionType& b) {
        const auto key = [](const ExtensionType& each) {
            return std::tuple(each.kind, each.argument.Name(), each.second.Name());
        };
        return key(a) < key(b);
    }
};

/// Threads may share it. It learns and reports only while it is active.
class AOTGuard final {
public:
    std::atomic<bool> IsActive = false;
    /// Once for each type.
    Base::SharedSignal<const ExtensionType&> OnFail;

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
    std::mutex access;
    std::recursive_mutex reporting; // who hears of one may read on
    std::set<ExtensionType> known, unknown;
    std::set<ExtensionType::Kind> knownOverClasses; // one of those stands for all
};

} // namespace OrderedSerializer
