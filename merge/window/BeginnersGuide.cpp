/*
 * Points new players at their next action, judged afresh on each call from the number of passed
 * quests. The arrow and the hand are decided separately, so both, one or neither may be visible.
 */
#include "merge/window/BeginnersGuide.h"

#include "engine/ui/RectTransform.h"
#include "match3/screen/guide/TutorialArrow.h"
#include "match3/screen/guide/TutorialHand.h"

namespace MergeGame {

using Base::Vector2;

void BeginnersGuide::Describe(Base::Fields& f) { FIELDS(f, hand, arrow); }

void BeginnersGuide::Show(const MergeController& game, const QuestPanel& questPanel) {
    constexpr int QuestsWithArrow = 8, QuestsWithGenerator = 10;
    const int passed = game.Quests().PassedQuestsCount();
    const auto& active = game.Quests().ActiveQuests();
    // With 7 passed quests the arrow can still appear, with 8 it can't. Two active quests also
    // rule it out, even if both are ready.
    const bool isReady = passed < QuestsWithArrow && active.size() == 1 && active.front().IsReady;
    if (const auto* const button = isReady ? questPanel.ButtonToComplete(active.front().ChainID()) : nullptr) {
        const Engine::SceneObject& parent = *arrow->Object().Parent();
        const auto corners = button->Rectangle()->WorldCorners();
        // Opposite corners, converted to the space of the arrow's parent: (10, 20) and (110, 60)
        // give the rectangle {10, 20, 100, 40}.
        const Vector2 low = parent.WorldToLocal(corners[0]).XY(), high = parent.WorldToLocal(corners[2]).XY();
        arrow->Show(Puzzle::Match3::TutorialArrowDirection::Left, {low.x, low.y, high.x - low.x, high.y - low.y});
    } else {
        arrow->Hide();
    }

    const ObjectLogic* const generator = passed < QuestsWithGenerator ? game.Hints().GeneratorToTap() : nullptr;
    const ObjectView* const view = generator ? game.View().ViewOf(*generator) : nullptr;
    // Also reached when the generator has no view. The arrow is already set by now.
    if (!view) return hand->Hide();
    const Vector2 position =
        hand->Object().Parent()->WorldToLocal(ToWindowPosition(game, *hand, view->Object().Position())).XY();
    hand->Show(Puzzle::Match3::TutorialHandAnimationType::DoubleTap, position, position);
}

void BeginnersGuide::Hide() {
    hand->Hide();
    arrow->Hide();
}

} // namespace MergeGame
