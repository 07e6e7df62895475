#pragma once

#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class Sprite;
}

namespace Puzzle::Match3 {

enum class DifficultyType : std::int32_t;

/// Lets a part of a window look different for hard levels: its image gets another picture, or the object is only there
/// for some of them.
class DifficultySkin final : public Engine::Component {
public:
    /// Changes all parts that are below the object.
    static void Apply(const Engine::SceneObject& window, DifficultyType difficulty);

    void Describe(Base::Fields& f) override;

private:
    std::vector<std::shared_ptr<Engine::Sprite>> sprites; // by difficulty; those that are missing look like the first
    std::vector<DifficultyType> shownFor;                 // empty: all
};

} // namespace Puzzle::Match3
