#include "match3/screen/windows/PanelMotion.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiMoves.h"

namespace Puzzle::Match3 {

void PanelSlide::Describe(Base::Fields& f) { f("hiddenOffset", hiddenOffset)("slideTime", slideTime); }

void PanelSlide::SlideTo(Engine::SceneObject& panel, Base::Vector2 offset) {
    Engine::RectTransform& rectangle = *panel.Rectangle();
    if (!place) place = rectangle.AnchoredPosition();
    Engine::MoveAnchoredTo(rectangle, *place + offset, slideTime).SetTag(panel);
}

void PanelSlide::Reset(Engine::SceneObject& panel) const {
    Engine::App().tweens.CompleteAll(panel);
    if (place) panel.Rectangle()->SetAnchoredPosition(*place);
}

std::optional<int> RisingNumber::Tick(DeltaTime dTime) {
    if (shown == target) return std::nullopt;
    if (!shown || target < *shown) {
        untilNext = DeltaTime::Zero;
        return shown = target;
    }
    untilNext = untilNext - dTime;
    if (untilNext > DeltaTime::Zero) return std::nullopt;
    untilNext = untilNext + DeltaTime(stepMs);
    return ++*shown;
}

} // namespace Puzzle::Match3
