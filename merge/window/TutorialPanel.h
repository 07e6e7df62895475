#pragma once

#include "merge/window/Widgets.h"

namespace Dodi {
class TutorialHand;
}
namespace Puzzle::Match3 {
class FadePresenter;
}

namespace MergeGame {

/// Shows the steps of a merge game's tutorials over everything else: all but what a step is about becomes dark, a text
/// says what to do, and a hand shows it. The frame is "MergeTutorial".
class TutorialPanel final : public Dodi::BaseFrame {
public:
    /// For as long as the game runs.
    void Show(MergeController& newGame);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void Update() override;

private:
    struct Pointing {
        Base::Vector2 from, to;
        friend bool operator==(const Pointing&, const Pointing&) = default;
    };
    void Begin(const TutorialStep& step);
    void End();
    // On the screen, in pixels.
    Base::Rect AreaOf(const TutorialCell& cell) const;
    std::optional<Base::Rect> FindPlace(const std::string& place) const;
    /// What the hand points at, and its areas. None until all that is there.
    std::optional<Pointing> FindHand(const TutorialStep& step, std::vector<Base::Rect>& areas) const;
    void Place(const std::vector<Base::Rect>& areas);

    Engine::Ref<MergeController> game;
    const TutorialStep* shown = nullptr;
    std::optional<Pointing> pointing;
    Engine::Ref<Puzzle::Match3::FadePresenter> fade;
    Engine::Ref<Dodi::TutorialHand> hand;
    Engine::Ref<Engine::SceneObject> bubble;
    Engine::Ref<Engine::Text> text;
    float bubbleDistance = 560; // from the middle of the screen, upwards or downwards
};

} // namespace MergeGame
