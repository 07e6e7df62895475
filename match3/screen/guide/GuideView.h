#pragma once

#include "match3/rules/guide/Guide.h"
#include "match3/screen/guide/GuideSubject.h"
#include "match3/view/board/BoardComponentView.h"

namespace Puzzle::Match3 {

class CellObjectView;
class ITutorialFingerPresenter;
class ITutorialNarratorPresenter;
class TutorialArrow;

/// Shows the steps of the guide one after the other: all but what a step is about becomes dark, somebody says what to
/// do, and a finger shows it.
class GuideBoardComponentView final : public BoardComponentView<IGuideBoardComponent> {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    /// While a window is open nobody leads.
    void RestBehindWindows();
    void EndStep();
    void StartStep(const GuideStepProcessor& step);
    void CloseStep();
    void FinishStep();
    void BlockHints();
    void UnblockHints();

    // What is shown of a step. It follows the board and the panels when they move.
    void Place() const;
    /// The arrow, at something with these corners in the world.
    void PointAt(Base::Vector3 lowest, Base::Vector3 highest) const;
    void RaisePieces();
    void RaiseSeekers();
    using Pieces = std::vector<Engine::Ref<CellObjectView>>;
    static void Lower(Pieces& pieces);
    void SetBankFloorRaised(bool isRaised) const;
    void PlaceFinger() const;
    void PlayHint() const;
    void Say() const;
    Base::Vector2 NarratorPlace() const;
    Base::Vector2 WorldPoint(Base::Vector2 cell) const;

    Engine::Ref<FadePresenter> fadeTemplate, fade;
    Engine::Ref<TutorialArrow> arrowTemplate, arrow;
    float narratorOffset = 190; // from the middle of the arrow
    Engine::Ref<ITutorialNarratorPresenter> narrator;
    Engine::Ref<ITutorialFingerPresenter> finger;
    std::optional<GuideSubject> shown;
    bool isClosing = false;
    std::vector<Engine::Ref<Engine::SceneObject>> resting;
    Pieces raised; // shine without their cells
    Pieces raisedSeekers;
    const GuideStepProcessor* next = nullptr;     // waits until the one that is shown has gone
    std::shared_ptr<ReleasableLock> hintsBlocker; // while there are steps
};

} // namespace Puzzle::Match3
