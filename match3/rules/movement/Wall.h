#pragma once

#include "puzzle/game/Features.h"

#include <memory>

namespace Puzzle::Match3 {

class WallBorderObjectData : public BorderObjectData<WallBorderObjectData> {
public:
    static constexpr std::string_view Name = "Wall", Guid = "9838B132-289B-45E8-8D63-CFA2ED8F0919";
};

/// Wall between two cells. Pieces can't move through it. They can't move diagonally past its end either, if another
/// wall blocks the other side of that corner.
class IWallBorderObject : public BorderObject<WallBorderObjectData> {
public:
    using BorderObject::BorderObject;

protected:
    void OnChangeOwner(Border* oldOwner, Border* newOwner) override;
    void OnRelease() override;

private:
    const std::shared_ptr<ReleasableLock> lock = std::make_shared<ReleasableLock>(); // on all edges it crosses
};

class WallBorderObjectFeature : public BorderObjectFeature<WallBorderObjectFeature, IWallBorderObject> {
public:
    static constexpr std::string_view Guid = "00FA0D0A-7F99-4F60-AF78-FED2D935C8D2";
};

} // namespace Puzzle::Match3
