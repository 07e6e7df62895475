#pragma once

#include "base/Math.h"
#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace Engine {
class Material;
class Sprite;
} // namespace Engine

namespace Puzzle::Match3 {

enum class DifficultyType : std::int32_t;

/// Lets a part of a window look different for hard levels: its image gets another picture, its text other letters and
/// another term, or the object is only there for some of them. Levels in which a bank is robbed have a look, too.
class DifficultySkin final : public Engine::Component {
public:
    /// Changes all parts that are below the object.
    static void Apply(const Engine::SceneObject& window, DifficultyType difficulty, bool isBank = false);

    void Describe(Base::Fields& f) override;

private:
    void Apply(std::size_t difficulty, bool isBank) const;

    // By difficulty; those that are missing look like the first.
    std::vector<std::shared_ptr<Engine::Sprite>> sprites;
    std::vector<std::shared_ptr<Engine::Material>> materials;
    std::vector<Base::Color> colors;
    std::vector<std::string> terms;
    std::vector<DifficultyType> shownFor; // empty: all
    // None: as for other levels.
    std::shared_ptr<Engine::Sprite> ofBank;
    std::shared_ptr<Engine::Material> materialOfBank;
    bool onlyInBanks = false;
};

} // namespace Puzzle::Match3
