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

/// Changes the look of a part of a window with the difficulty of the level: its image, material, colour or text. It can
/// also show the part for some difficulties only. Bank levels can have a look of their own.
class DifficultySkin final : public Engine::Component {
public:
    /// Applies all DifficultySkins in a window.
    static void Apply(const Engine::SceneObject& window, DifficultyType difficulty, bool isBank = false);

    void Describe(Base::Fields& f) override;

private:
    void Apply(std::size_t difficulty, bool isBank) const;

    // Indexed by DifficultyType. If an entry is missing, the first one is used.
    std::vector<std::shared_ptr<Engine::Sprite>> sprites;
    std::vector<std::shared_ptr<Engine::Material>> materials;
    std::vector<Base::Color> colors;
    std::vector<std::string> terms;
    std::vector<DifficultyType> shownFor; // empty: visible for all
    // Null: the same as in other levels.
    std::shared_ptr<Engine::Sprite> ofBank;
    std::shared_ptr<Engine::Material> materialOfBank;
    bool onlyInBanks = false;
};

} // namespace Puzzle::Match3
