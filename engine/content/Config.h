#pragma once

#include "engine/content/AssetField.h"

#include <string>

namespace Engine {

/// Something that designers set and that is no object of a scene: prices, timings, lists of rewards. It is loaded once
/// and shared by all who read it; remote values change it in place.
class Config {
public:
    virtual ~Config() = default;

    /// That of its file.
    std::string name;

    virtual void Describe(Base::Fields& fields) = 0;
    /// Whether its fields fit each other; of each alone its range says enough.
    virtual Base::Result<> Check() const { return {}; }
    /// After its fields were filled.
    virtual void Loaded() {}
};

/// A field that shares a config, or those of one class.
template <class T>
class ConfigFieldType final : public AssetType {
public:
    void Copy(const void* from, void* to) const override { At(to) = At(const_cast<void*>(from)); }
    Base::TypeKey Kind() const override { return Base::TypeKey::Of<Config>(); }
    const void* Get(const void* field) const override {
        return static_cast<const Config*>(At(const_cast<void*>(field)).get());
    }
    bool Set(void* field, const std::shared_ptr<void>& asset) const override {
        At(field) = std::dynamic_pointer_cast<T>(std::static_pointer_cast<Config>(asset));
        return At(field) || !asset;
    }

private:
    static std::shared_ptr<T>& At(void* field) { return *static_cast<std::shared_ptr<T>*>(field); }
};

} // namespace Engine

template <class T>
    requires std::is_base_of_v<Engine::Config, T>
struct Base::Detail::FieldTypeFor<std::shared_ptr<T>> {
    using Type = Engine::ConfigFieldType<T>;
};
