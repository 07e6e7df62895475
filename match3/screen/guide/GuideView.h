#pragma once

#include "match3/rules/guide/Guide.h"
#include "match3/screen/guide/GuideSubject.h"
#include "match3/view/board/BoardComponentView.h"

namespace Puzzle::Match3 {

class CellObjectView;
class ITutorialFingerPresenter;
class ITutorialNarratorPresenter;
class TutorialArrow;

/// Shows the steps of a tutorial: dims everything that a step is not about, explains it in a speech bubble, and shows
/// the move with a hand.
class GuideBoardComponentView final : public BoardComponentView<IGuideBoardComponent> {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    /// Hides the tutorial while a window is open.
    void HideBehindWindows();
    void StartStep(const GuideStepProcessor& step);
    /// Begins to hide the current step. `nextStep` follows when it has disappeared.
    void CloseStep();
    /// Like CloseStep(), but if a next step is waiting, it is dropped without being shown.
    void CloseLastStep();
    /// Called when the current step has disappeared.
    void FinishStep();
    void BlockHints();
    void UnblockHints();

    /// Updates everything that is shown for the step. Must be called each frame, since the board and the panels can
    /// move.
    void UpdateStepView() const;
    /// Places the arrow at an area, given by two opposite corners in the world.
    void PlaceArrow(Base::Vector3 lowerLeft, Base::Vector3 upperRight) const;
    void RaisePieces();
    void RaiseSeekers();
    using Pieces = std::vector<Engine::Ref<CellObjectView>>;
    static void LowerPieces(Pieces& pieces);
    void SetBankFloorRaised(bool isRaised) const;
    void PlaceFinger() const;
    void PlayHint() const;
    void ShowNarrator() const;
    Base::Vector2 NarratorPosition() const;
    Base::Vector2 WorldPoint(Base::Vector2 cell) const;

    Engine::Ref<FadePresenter> fadeTemplate, fade;
    Engine::Ref<TutorialArrow> arrowTemplate, arrow;
    float narratorOffset = 190; // of the bubble, from the middle of the arrow
    Engine::Ref<ITutorialNarratorPresenter> narrator;
    Engine::Ref<ITutorialFingerPresenter> finger;
    std::optional<GuideSubject> subject;
    bool isClosing = false;
    std::vector<Engine::Ref<Engine::SceneObject>> hiddenObjects; // by HideBehindWindows()
    Pieces raisedPieces;                                         // in front of the dimming, without their cells
    Pieces raisedSeekers;
    const GuideStepProcessor* nextStep = nullptr; // begins when the current step has disappeared
    std::shared_ptr<ReleasableLock> hintsBlocker; // blocks hints for moves during the tutorial
};

} // namespace Puzzle::Match3
