#pragma once

#include "match3/view/binding/IconFactory.h"

namespace Puzzle::Match3 {

/// Finds the pictures of pieces by name: "match3/ChipRed" is a red chip, "match3/Box" a box.
class ObjectIconFactory final : public IObjectIconFactory {
public:
    std::shared_ptr<Engine::Sprite> ConstructIcon(const IEntityData& data) override;
    std::shared_ptr<Engine::Sprite> ConstructObjectiveIcon(const CellObjectGroupData& group) override;
    std::shared_ptr<Engine::Sprite> ConstructObjectiveShadow(const CellObjectGroupData&) override { return nullptr; }
};

} // namespace Puzzle::Match3
