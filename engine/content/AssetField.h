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

    /// How its fields are described, and a new one. Such an asset may also stand where it is used, without a file of
    /// its own. None for other kinds.
    virtual const Base::RecordType* Record() const { return nullptr; }
    virtual std::shared_ptr<void> Make() const { return nullptr; }

protected:
    constexpr AssetType() : FieldType(Base::FieldKind::Asset) {}
    ~AssetType() = default;
};

template <class T>
class AssetFieldType final : public AssetType {
    using Asset = std::remove_const_t<T>;
    static constexpr bool isDescribed = requires(Asset& asset, Base::Fields& fields) { asset.Describe(fields); };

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
