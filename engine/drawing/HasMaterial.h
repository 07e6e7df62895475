#pragma once

#include <memory>

namespace Engine {

class Material;

/// Base of everything that is drawn with a material. The material is shared with others until OwnMaterial() is called.
class HasMaterial {
public:
    /// Changes have an effect on all that share it.
    const std::shared_ptr<Material>& SharedMaterial() const { return material ? material : StandardMaterial(); }
    void SetMaterial(std::shared_ptr<Material> value);
    /// Returns a material that only this object uses. The first call makes it, as a copy of the shared one.
    Material& OwnMaterial();

protected:
    HasMaterial() = default;
    ~HasMaterial() = default;

    /// Material of objects that were given none.
    virtual const std::shared_ptr<Material>& StandardMaterial() const;
    /// Called in a copy of an object. If the original has a material of its own, the copy gets a copy of that.
    void CopyMaterialOf(const HasMaterial& original);

    std::shared_ptr<Material> material; // null: StandardMaterial()

private:
    bool hasOwnMaterial = false;
};

} // namespace Engine
