#pragma once

#include <memory>

namespace Engine {

class Material;

/// Something that is drawn with a material: one that it shares with others, until it wants one of its own.
class HasMaterial {
public:
    /// Changes show on all that share it.
    const std::shared_ptr<Material>& SharedMaterial() const { return material ? material : StandardMaterial(); }
    void SetMaterial(std::shared_ptr<Material> value);
    /// A copy that only this one uses, made at the first call.
    Material& OwnMaterial();

protected:
    HasMaterial() = default;
    ~HasMaterial() = default;

    /// What it is drawn with before it is given another material.
    virtual const std::shared_ptr<Material>& StandardMaterial() const;
    /// A copy of this gets a copy of its own material too.
    void CopyMaterialOf(const HasMaterial& original);

    std::shared_ptr<Material> material; // none: the standard one

private:
    bool hasOwnMaterial = false;
};

} // namespace Engine
