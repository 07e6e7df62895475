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

/// Has the pictures of pieces for panels and windows. Null for what has none.
class IObjectIconFactory {
public:
    virtual ~IObjectIconFactory() = default;

    virtual std::shared_ptr<Engine::Sprite> ConstructIcon(const IEntityData& data) = 0;
    /// Of a goal that asks for these pieces.
    virtual std::shared_ptr<Engine::Sprite> ConstructObjectiveIcon(const CellObjectGroupData& group) = 0;
    virtual std::shared_ptr<Engine::Sprite> ConstructObjectiveShadow(const CellObjectGroupData& group) = 0;
};

} // namespace Puzzle::Match3
