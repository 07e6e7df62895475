#include "match3/view/elements/ColoredElementView.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "match3/rules/blockers/Boxes.h"
#include "match3/rules/pieces/Balls.h"

namespace Puzzle::Match3 {

void ColoredElementView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    f("emblem", emblem)("emblems", emblems)("colorless", colorless);
}

void ColoredElementView::OnInit() {
    StateBasedCellObjectView::OnInit();
    if (const auto* ball = dynamic_cast<const IColoredCellObject*>(&Observer())) {
        ShowColor(ball->Color());
        events += ball->ColorChange.Subscribe([this, ball] {
            ShowColor(ball->Color());
            Play({"change", 0, true});
            PlayOwn("Change");
        });
    } else if (const auto* box = dynamic_cast<const IColorBoxCellObject*>(&Observer())) {
        ShowColor(box->Color());
    }
}

void ColoredElementView::ShowColor(Match3::Color color) {
    const std::size_t index = color.IsColorless() ? emblems.size() : static_cast<std::size_t>(color.ColorId());
    if (const auto& picture = index < emblems.size() ? emblems[index] : colorless) emblem->sprite = picture;
}

} // namespace Puzzle::Match3
