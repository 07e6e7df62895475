#pragma once

#include "merge/window/QuestPanel.h"

namespace Puzzle::Match3 {
class TutorialArrow;
class TutorialHand;
} // namespace Puzzle::Match3

namespace MergeGame {

/// Helps new players while no tutorial is active: points at a quest that is ready, and at the generator to tap. Member
/// of MainWindow, whose template contains its fields.
class BeginnersGuide {
public:
    /// Either Show() or Hide() must be called in each frame.
    void Show(const MergeController& game, const QuestPanel& questPanel);
    void Hide();

    void Describe(Base::Fields& f);

private:
    Engine::Ref<Puzzle::Match3::TutorialHand> hand;
    Engine::Ref<Puzzle::Match3::TutorialArrow> arrow;
};

} // namespace MergeGame
