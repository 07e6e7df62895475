#pragma once

#include "merge/window/QuestPanel.h"

namespace Puzzle::Match3 {
class TutorialArrow;
class TutorialHand;
} // namespace Puzzle::Match3

namespace MergeGame {

/// Shows newcomers to the merge board what to do where no tutorial does: a quest that is ready, and what gives them
/// items. Its fields stand among those of the window.
class BeginnersGuide {
public:
    /// To be called in every frame, or Hide().
    void Show(const MergeController& game, const QuestPanel& questPanel);
    void Hide();

    void Describe(Base::Fields& f);

private:
    Engine::Ref<Puzzle::Match3::TutorialHand> hand;
    Engine::Ref<Puzzle::Match3::TutorialArrow> arrow;
};

} // namespace MergeGame
