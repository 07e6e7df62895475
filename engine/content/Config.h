#pragma once

#include "engine/content/AssetField.h"

#include <string>

namespace Engine {

/// Base of settings that designers make and that are no objects of a scene: prices, timings, lists of rewards. A config
/// is loaded once and shared; values from a server change it in place.
class Config {
public:
    virtual ~Config() = default;

    /// Name of its file, without folder and extension.
    std::string name;

    virtual void Describe(Base::Fields& fields) = 0;
    /// Checks whether the fields fit each other. The range of a single field belongs into Describe().
    virtual Base::Result<> Check() const { return {}; }
    /// Called after the fields were filled.
    virtual void Loaded() {}
};

/// Type of a field that shares a config of class T.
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
