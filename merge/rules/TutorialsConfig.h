#pragma once

#include "merge/rules/AddonConfigs.h"
#include "merge/rules/Events.h"

namespace MergeGame {

/// One thing that a step of a tutorial waits for: an event, and what has to be so at that moment.
struct TutorialTrigger {
    std::vector<EventType> Events;          // one of them
    std::vector<EventType> EventsIfNoSpace; // in their place while the board is full
    std::vector<EventType> EventsAnyway;    // whatever else has to be so

    int Energy = 0, Cameras = 0, Coins = 0; // at least
    int QuestsPassed = 0, BattlePassLevel = 0;
    std::optional<KnownObjectInfo> TopOfStack;
    bool ShopHasQuestTarget = false;
    bool PiggyIsReady = false; // it has woken up and does not rest, if there is one

    void Describe(Base::Fields& f);
};

enum class TutorialHandType : std::int32_t { None, Move, Tap, DoubleTap };
ENUM_NAMES(TutorialHandType, None, Move, Tap, DoubleTap);

/// An item of which a tutorial knows only what is special about it.
enum class TutorialItem : std::int32_t { None, Pig, Accelerator, Bubble, Selected };
ENUM_NAMES(TutorialItem, None, Pig, Accelerator, Bubble, Selected);

struct TutorialCell {
    int X = 0, Y = 0;
    void Describe(Base::Fields& f) { f("X", X)("Y", Y); }
};

/// What a step says, shows and allows for as long as it lasts.
struct TutorialStep {
    std::vector<TutorialTrigger> Triggers; // all of them
    /// Seconds between the last trigger and the next step.
    float DelayBeforeStepComplete = 0;

    // --- what the player sees. All else is dark, and takes no touches.

    std::string Text; // a term; empty says nothing
    TutorialHandType Hand = TutorialHandType::None;
    ObjectType HandObject = ObjectType::None; // two of them are merged, or one is tapped
    std::string HandPlace;                    // or a part of a window
    std::vector<std::string> Places;          // parts of windows that stay bright
    std::vector<TutorialCell> Cells;
    TutorialItem Item = TutorialItem::None;
    bool IsDark = true;

    // --- what he may do

    struct AllowedObject {
        ObjectType Type = ObjectType::None;
        int Stage = 0;
        bool blockMovement = false, blockTap = false;
        void Describe(Base::Fields& f) {
            f("ObjectType", Type)("Stage", Stage)("blockMovement", blockMovement)("blockTap", blockTap);
        }
    };
    std::vector<AllowedObject> OnlyObjects; // none: all
    std::vector<TutorialCell> SpawnCells;   // where new items may come; none: everywhere

    // --- what else changes

    /// Generators give these items for as long as the step lasts.
    std::vector<ObjectWeights> Weights;
    /// Gives nothing for as long.
    ObjectType DisabledSpawner = ObjectType::None;
    TutorialItem Selects = TutorialItem::None;
    bool IsBubbleFree = false;
    bool UnlocksBoxes = false;
    std::string CompletesFlow;

    void Describe(Base::Fields& f);
};

/// A tutorial. Its first step is never shown: it says when the others begin.
struct TutorialFlow {
    std::string FlowID;
    std::vector<TutorialStep> Steps;
    bool CanContinueAfterSave = true; // else it begins anew

    void Describe(Base::Fields& f) {
        f("FlowID", FlowID)("TutorialSteps", Steps)("CanContinueAfterSave", CanContinueAfterSave);
    }
};

class TutorialsConfig final : public Engine::Config {
public:
    std::vector<TutorialFlow> Flows; // of several that could begin, the first one does

    void Describe(Base::Fields& f) override { f("TutorialFlows", Flows); }
    void Loaded() override {
        std::erase_if(Flows, [](const TutorialFlow& flow) { return flow.Steps.empty(); });
    }
};

} // namespace MergeGame
