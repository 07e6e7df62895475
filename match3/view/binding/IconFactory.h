#pragma once

#include <memory>

namespace Engine {
class Sprite;
}

namespace Puzzle {
class CellObjectGroupData;
class IEntityData;
} // namespace Puzzle

namespace Puzzle::Match3 {

/// Finds the icons of pieces for panels and windows. All functions return null if there is no icon.
class IObjectIconFactory {
public:
    virtual ~IObjectIconFactory() = default;

    virtual std::shared_ptr<Engine::Sprite> ConstructIcon(const IEntityData& data) = 0;
    /// Returns the icon of a goal that collects the pieces of this group.
    virtual std::shared_ptr<Engine::Sprite> ConstructObjectiveIcon(const CellObjectGroupData& group) = 0;
    virtual std::shared_ptr<Engine::Sprite> ConstructObjectiveShadow(const CellObjectGroupData& group) = 0;
};

} // namespace Puzzle::Match3
