#pragma once

#include "base/Fields.h"
#include "base/TypeKey.h"

#include <memory>

namespace Engine {

/// A field that shares something from the content, as a std::shared_ptr. A class becomes a kind of asset that fields
/// can hold by one line below it:
///
///     template <>
///     struct Base::Detail::FieldTypeFor<std::shared_ptr<Engine::Sprite>> : Engine::AssetField<Engine::Sprite> {};
class AssetType : public Base::FieldType {
public:
    /// The kind of asset that is looked for.
    virtual Base::TypeKey Kind() const = 0;
    virtual const void* Get(const void* field) const = 0;
    /// Takes an asset of this kind, or none. Answers false when the field is for other ones of the kind.
    virtual bool Set(void* field, const std::shared_ptr<void>& asset) const = 0;

protected:
    constexpr AssetType() : FieldType(Base::FieldKind::Asset) {}
    ~AssetType() = default;
};

template <class T>
class AssetFieldType final : public AssetType {
public:
    void Copy(const void* from, void* to) const override { At(to) = At(const_cast<void*>(from)); }
    Base::TypeKey Kind() const override { return Base::TypeKey::Of<T>(); }
    const void* Get(const void* field) const override { return At(const_cast<void*>(field)).get(); }
    bool Set(void* field, const std::shared_ptr<void>& asset) const override {
        At(field) = std::static_pointer_cast<T>(asset);
        return true;
    }

private:
    static std::shared_ptr<T>& At(void* field) { return *static_cast<std::shared_ptr<T>*>(field); }
};

template <class T>
struct AssetField {
    using Type = AssetFieldType<T>;
};

} // namespace Engine
