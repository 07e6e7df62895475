#pragma once

#include "match3/rules/elements/Color.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

/// An element that takes hits of one colour, and shows it.
class ColoredElementView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;

private:
    void ShowColor(Match3::Color color);

    // --- what the designer sets
    Engine::Ref<Engine::SpriteRenderer> emblem;
    std::vector<std::shared_ptr<Engine::Sprite>> emblems; // by colour
    std::shared_ptr<Engine::Sprite> colorless;
};

} // namespace Puzzle::Match3
