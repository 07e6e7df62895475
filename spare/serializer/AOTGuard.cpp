/*
 * Remembers which types were registered, and raises OnFail for a checked type that was not, unless
 * it was reported before. Both calls return at once while IsActive is false, so a registration
 * made then is lost and has to be repeated after the flag is set.
 */
#include "spare/serializer/AOTGuard.h"

namespace OrderedSerializer {

AOTGuard& AOTGuard::Instance() {
    static AOTGuard guard;
    return guard;
}

void AOTGuard::RegisterType(const ExtensionType& type) {
    if (!IsActive) return;
    const std::scoped_lock lock(mutex);
    registered.insert(type);
    // Dictionaries have a second argument and don't get this shortcut, so they must match exactly
    // in CheckType().
    if (type.isOverClass && type.second.empty()) registeredForClasses.insert(type.kind);
}

void AOTGuard::CheckType(const ExtensionType& type) {
    if (!IsActive) return;
    {
        const std::scoped_lock lock(mutex);
        if (registered.contains(type)) return;
        if (type.isOverClass && registeredForClasses.contains(type.kind)) return;
        const bool isNew = reported.insert(type).second;
        if (!isNew) return;
    }
    // The first lock is released by now, so a subscriber can register or check types without a
    // deadlock.
    const std::scoped_lock reportLock(reportMutex); // one report at a time
    OnFail.Raise(type);
}

namespace {

template <class... All>
struct Types {
    template <class Key>
    static void RegisterPairs(AOTGuard& guard) {
        const auto registerPair = [&]<class Value>(std::type_identity<Value>) {
            if constexpr (!std::same_as<Key, Value>) guard.RegisterKeyValuePair<Key, Value>();
        };
        (registerPair(std::type_identity<All>()), ...);
    }
    static void Register(AOTGuard& guard) { ((guard.RegisterStruct<All>(), RegisterPairs<All>(guard)), ...); }
};

} // namespace

void AOTGuard::RegisterDefaultTypes() {
    using Object = std::shared_ptr<IDataStruct>;
    Types<Object, bool, std::uint8_t, std::int8_t, char16_t, std::int16_t, std::uint16_t, std::int32_t, std::uint32_t,
          std::int64_t, std::uint64_t, float, double, Base::Guid, Base::DateTime>::Register(*this);
}

} // namespace OrderedSerializer
