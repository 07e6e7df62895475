#pragma once

#include "base/Fields.h"
#include "base/TypeKey.h"

#include <memory>

namespace Engine {

/// Type of a field that holds an asset by a std::shared_ptr. Each class of assets needs these lines below it, so that
/// fields can hold them:
///
///     template <>
///     struct Base::Detail::FieldTypeFor<std::shared_ptr<Engine::Sprite>> : Engine::AssetField<Engine::Sprite> {};
class AssetType : public Base::FieldType {
public:
    /// Class under which Content knows the kind of asset; see Content::AddKind().
    virtual Base::TypeKey Kind() const = 0;
    virtual const void* Get(const void* field) const = 0;
    /// Lets the field hold an asset of this kind, or null. Returns false if the field is for another class of the same
    /// kind.
    virtual bool Set(void* field, const std::shared_ptr<void>& asset) const = 0;

    /// Record() returns the type of the asset's fields, Make() a new asset; both return null for assets without
    /// described fields. An asset with described fields may also be written into the field itself, instead of a file of
    /// its own.
    virtual const Base::RecordType* Record() const { return nullptr; }
    virtual std::shared_ptr<void> Make() const { return nullptr; }

protected:
    constexpr AssetType() : FieldType(Base::FieldKind::Asset) {}
    ~AssetType() = default;
};

template <class T>
class AssetFieldType final : public AssetType {
    using Asset = std::remove_const_t<T>;
    static constexpr bool isDescribed = requires(Asset & asset, Base::Fields& fields) { asset.Describe(fields); };

public:
    void Copy(const void* from, void* to) const override { At(to) = At(const_cast<void*>(from)); }
    Base::TypeKey Kind() const override { return Base::TypeKey::Of<Asset>(); }
    const void* Get(const void* field) const override { return At(const_cast<void*>(field)).get(); }
    bool Set(void* field, const std::shared_ptr<void>& asset) const override {
        At(field) = std::static_pointer_cast<Asset>(asset);
        return true;
    }
    const Base::RecordType* Record() const override {
        if constexpr (isDescribed)
            return &Base::fieldType<Asset>;
        else
            return nullptr;
    }
    std::shared_ptr<void> Make() const override {
        if constexpr (isDescribed)
            return std::make_shared<Asset>();
        else
            return nullptr;
    }

private:
    static std::shared_ptr<T>& At(void* field) { return *static_cast<std::shared_ptr<T>*>(field); }
};

template <class T>
struct AssetField {
    using Type = AssetFieldType<T>;
};

} // namespace Engine
