#pragma once

#include "match3/rules/guide/GuideData.h"
#include "match3/rules/playing/GameStartItem.h"
#include "puzzle/game/Features.h"
#include "puzzle/locks/LockStack.h"
#include "puzzle/values/ValueRef.h"

#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

namespace Puzzle::Match3 {

class GuideBoardComponentFeature;
class GuideStepProcessor;
class ISelectionBoardComponent;
class IStabilityBoardComponent;

/// Player actions that can end a step, as flags.
enum class GuideStepFinishEventType : std::int32_t {
    Undefined = 0,
    Swap = 1,
    DoubleTap = 2,
    ClickInside = 4, // on a cell that the step highlights
    ClickOutside = 8,
    Click = ClickInside | ClickOutside,
};
constexpr GuideStepFinishEventType operator|(GuideStepFinishEventType a, GuideStepFinishEventType b) {
    return static_cast<GuideStepFinishEventType>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr bool Overlap(GuideStepFinishEventType a, GuideStepFinishEventType b) {
    return static_cast<int>(a) & static_cast<int>(b);
}

/// Guides the player through a level, step by step. During a step, the player can only use the cells that it allows.
/// Steps end through actions of the player, so the guide also works without a view. Without any steps, the level begins
/// at once.
class IGuideBoardComponent : public BoardComponent<GuideBoardComponentData>, public IGameStartItem {
public:
    mutable Base::Signal<const GuideStepProcessor&> ActivateGuideStep;
    mutable Base::Signal<std::size_t /*index*/> StepPassedOver; // a step that asks for an impossible move was skipped
    mutable Base::Signal<> TutorialStepFinished;                // another step follows
    mutable Base::Signal<> TutorialFinished;                    // raised again after each additional step

    IGuideBoardComponent(const Origin& origin, const GuideBoardComponentFeature& feature);

    bool HasTutorial() const { return !Data().StepDatas.empty(); }

    /// Whether a step is shown, or the next one waits for the board to come to rest.
    bool HasActiveTutorialStep() const { return current || needActivateNextStep; }
    bool IsGloveBoosterTutorialActive() const;
    /// Returns the kind of the next step that is not an additional one, or an empty string.
    std::string_view NextGuideId() const;
    /// Returns the index of the shown step, or of the last one. Additional steps don't count.
    std::size_t StepIndex() const { return nextStepIndex - 1; }

    /// Must be called when the player touches the screen during a step. `isInterrupted` is true if they have touched
    /// something that the step does not highlight.
    void ClickTutorial(bool isInterrupted);

    void StartTutorial();

    /// Ends the guide. It can't be started again in this game.
    void DisableTutorial();

    // Used by the steps

    const std::vector<EntityTypeId>& BonusTypes() const;
    void SetSelectionFilters(const std::vector<FixedVector2>& swap, const std::vector<FixedVector2>& tap);

    /// Shows an additional step. Called when the board offers what the step is about.
    void ActivateAdditionalStep(GuideStepProcessor& step);

    int Priority() const override { return 4; }
    void ProcessOnGameStart(std::function<void()> onProcessEnd) override;
    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    bool HasNextStep() const { return nextStepIndex < Data().StepDatas.size(); }
    void TryActivateNextStep();
    void Activate(GuideStepProcessor& step);
    void NextStepOrFinish();
    void CloseStep();
    void Finish();
    void EndTutorial();
    void DisposeCurrentStep();
    void ResetSelectionFilters();
    void AddTrigger(GuideStepFinishEventType trigger);

    const GuideBoardComponentFeature& feature;
    ISelectionBoardComponent* selection = nullptr;
    const IStabilityBoardComponent* stability = nullptr;
    const std::shared_ptr<ReleasableLock> shuffleLock = std::make_shared<ReleasableLock>();
    std::function<void()> onProcessEnd; // continues the start of the level; null = already called

    std::size_t nextStepIndex = 0;
    GuideStepProcessor* current = nullptr; // shown step; kept until the next one begins
    std::vector<GuideStepProcessor*> additionalSteps;
    Base::Connection stepFinished;
    GuideStepFinishEventType triggers{};
    Time ignoresClicksUntil;
    std::optional<Time> opensBoardAfter;
    bool isEnabled = true;
    bool needActivateNextStep = false; // when the board comes to rest
};

class GuideBoardComponentFeature : public BoardComponentFeature<GuideBoardComponentFeature, IGuideBoardComponent> {
public:
    static constexpr std::string_view Guid = "4E6B8278-10C7-46BA-9873-C90682CC7E6B";

    // All in milliseconds, without fractions
    ValueRef<Fixed> FadeOutTime = Fixed(100);    // from the last step until the whole board can be used
    ValueRef<Fixed> NextStepDelay = Fixed(1000); // clicks are ignored for this time after a new step
    ValueRef<Fixed> SkipDelay = Fixed(500);      // replaces NextStepDelay for the first step, or if it is longer

    /// Types of the special pieces that steps can be about.
    std::vector<EntityTypeId> BonusEntityTypeIdArray;

    bool WorkInEditor() const override { return true; }
    std::uint8_t Version() const override { return 2; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

class ClickTutorialCommand : public Command<ClickTutorialCommand> {
public:
    static constexpr std::string_view FeatureName = "ClickTutorial", Guid = "99406CC7-B60F-4A7C-92A9-84FB5E0EF1A0",
                                      FeatureGuid = "240585EA-335D-490F-9366-42DE1AC7B659";
    bool IsInterrupted = false;

    explicit ClickTutorialCommand(bool isInterrupted = false) : IsInterrupted(isInterrupted) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.Add(IsInterrupted); }
    void Execute(Game& game) const;
};

/// Switches the guide off for the rest of the game.
class DisableTutorialCommand : public Command<DisableTutorialCommand> {
public:
    static constexpr std::string_view FeatureName = "SetActivityTutorial",
                                      Guid = "F4D7A440-8E92-4B99-822E-26768F81DC98",
                                      FeatureGuid = "5FACC280-4CFA-49F9-9743-FAC912A331A2";
    void Execute(Game& game) const;
};

} // namespace Puzzle::Match3
