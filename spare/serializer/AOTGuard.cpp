#include "spare/serializer/AOTGuard.h"

namespace OrderedSerializer {

AOTGuard& AOTGuard::Instance() {
    static AOTGuard guard;
    return guard;
}

void AOTGuard::RegisterType(const ExtensionType& type) {
    if (!IsActive) return;
    const std::scoped_lock lock(access);
    unknown.erase(type);
    known.insert(type);
    if (type.isOverClass && type.second.empty()) knownOverClasses.insert(type.kind);
}

void AOTGuard::CheckType(const ExtensionType& type) {
    if (!IsActive) return;
    {
        const std::scoped_lock lock(access);
        if (known.contains(type) || !unknown.insert(type).second) return;
        if (type.isOverClass && knownOverClasses.contains(type.kind)) return;
    }
    const std::scoped_lock telling(reporting); // one report at a time
    OnFail.Raise(type);
}

namespace {

template <class... All>
struct Types {
    template <class Key>
    static void RegisterPairs(AOTGuard& guard) {
        const auto with = [&]<class Value>(std::type_identity<Value>) {
            if constexpr (!std::same_as<Key, Value>) guard.RegisterKeyValuePair<Key, Value>();
        };
        (with(std::type_identity<All>()), ...);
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
