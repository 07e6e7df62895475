#pragma once

#include "merge/rules/AddonConfigs.h"
#include "merge/rules/Events.h"
#include "widgets/TutorialLook.h"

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

/// An item of which a tutorial knows only what is special about it.
enum class TutorialItem : std::int32_t { None, Pig, Accelerator, Bubble, Selected, LastCreated };
ENUM_NAMES(TutorialItem, None, Pig, Accelerator, Bubble, Selected, LastCreated);

struct TutorialCell {
    int X = 0, Y = 0;
    void Describe(Base::Fields& f) { FIELDS(f, X, Y); }
};

/// Which buttons of the panel of the selected item can be pressed.
struct BottomPanelButtonsEnableInfo {
    bool Delete = false, Restore = false, Info = false, Buy = false, TargetInfo = false;
    static constexpr BottomPanelButtonsEnableInfo GetTrue() { return {true, true, true, true, true}; }
    void Describe(Base::Fields& f) { FIELDS(f, Delete, Restore, Info, Buy, TargetInfo); }
};

/// Which of the counters above the board are lifted over what covers the window, and which can be pressed.
struct HudVisibilitySetting {
    const void* source = nullptr; // who wants it so
    bool coinsVisible = false, energyVisible = false, coinsInteractable = false, energyInteractable = false;
    std::string ToString() const;
    void Describe(Base::Fields& f) { FIELDS(f, coinsVisible, energyVisible, coinsInteractable, energyInteractable); }
};

/// What a step brings up for good when it ends.
enum class WindowPart : std::int32_t { PlayButton, ShopButton, BottomPanel };
ENUM_NAMES(WindowPart, PlayButton, ShopButton, BottomPanel);

/// Where a flow begins, and where it ends.
enum class FlowMark : std::int32_t { None, Start, Finish };
ENUM_NAMES(FlowMark, None, Start, Finish);

/// What a step says, shows and allows for as long as it lasts.
struct TutorialStep {
    std::vector<TutorialTrigger> Triggers; // all of them
    /// Seconds between the last trigger and the next step.
    float DelayBeforeStepComplete = 0;
    /// Above 0, the event `CompleteStep` comes after so many seconds.
    float CompletesAfter = 0;

    // --- what the player sees

    std::string Text;                               // a term; empty says nothing
    std::map<MergeSkinType, std::string> SkinTexts; // in its place while the board wears that skin
    Dodi::TutorialLook Look{.maskMargin{15, 15}, .TextPlace = {{0.5f, 0.605f}}, .needMoveAnimation = false};
    /// It stands in the middle of this part of a window, and where none is seen at the place of the look.
    std::string tutorialRootID = "default";
    TutorialItem TextOver = TutorialItem::None; // the text stands over this one, or below it where there is no room
    float viewportX = 0.5f, baseOffset = 250;   // there: in shares of the screen, and units between the two
    /// The flow after which a text of the selected or the newest item is there at once.
    std::string deleteTutorialId;
    bool HideOnExit = true, hideFadeOnExit = true; // text, and darkness; else they stay until the next step has come
    /// What a touch of the darkness says; without `shouldBlockRaycasts` it reaches what lies below.
    EventType eventTypeIfRaycastsBlocked = EventType::Tap;
    bool shouldBlockRaycasts = true;

    // The first one that is given has the hand and the arrow.
    std::string HandPlace;                       // a part of a window
    std::optional<TutorialCell> HandCell;        // whatever lies there
    ObjectType HandObject = ObjectType::None;    // two of them are merged, or one is tapped; an arrow alone finds any
    bool needSpawner = true;                     // only what answers to a tap has the hand
    std::vector<TutorialCell> OutCells, InCells; // where those two may lie; none: anywhere
    TutorialItem Item = TutorialItem::None;
    Base::Vector2 maskSize{400, 400}; // of the light around a piggy, an accelerator or a bubble

    // What else stays bright, and alone can be touched.
    std::vector<std::string> Places; // parts of windows
    std::vector<TutorialCell> Cells;
    struct ScreenArea {
        Base::Vector2 viewportPos{0.5f, 0.5f}; // of its middle, in shares of the screen
        Base::Vector2 anchoredPos;             // and so many units of the window from there
        Base::Vector2 maskSize{400, 400};
        void Describe(Base::Fields& f) { FIELDS(f, viewportPos, anchoredPos, maskSize); }
    };
    std::vector<ScreenArea> ScreenAreas;

    // --- what he may do

    struct AllowedObject {
        ObjectType Type = ObjectType::None;
        int Stage = 0;
        bool blockMovement = false, blockTap = false;
        void Describe(Base::Fields& f) {
            f("ObjectType", Type);
            FIELDS(f, Stage, blockMovement, blockTap);
        }
    };
    std::vector<AllowedObject> OnlyObjects;              // none: all
    std::vector<TutorialCell> OnlyOutCells, OnlyInCells; // whatever may leave these, and come to those
    std::vector<TutorialCell> SpawnCells;                // where new items may come; none: everywhere
    std::optional<BottomPanelButtonsEnableInfo> PanelButtons;
    std::optional<HudVisibilitySetting> Hud;
    bool BlocksStack = false;
    /// Seconds in which nothing can be touched; below 0: as long as the step lasts.
    float LocksInputFor = 0;

    // --- what else changes

    /// What generators of a kind give meanwhile.
    struct SpawnerWeights {
        ObjectType spawnerType = ObjectType::None;
        int stage = 0;
        std::vector<ObjectWeights> targetWeights;
        bool needAutoReset = true; // else it remains so
        void Describe(Base::Fields& f) { FIELDS(f, spawnerType, stage, targetWeights, needAutoReset); }
    };
    std::vector<SpawnerWeights> Weights;
    std::vector<KnownObjectInfo> DisabledSpawners; // give nothing meanwhile
    std::vector<KnownObjectInfo> Destroys;         // one item of each, in the end
    TutorialItem Selects = TutorialItem::None;
    TutorialItem FreeItem = TutorialItem::None; // selected, and its bubble costs nothing
    /// Boxes whose level has come open after a while: when the step begins, or in the end.
    bool UnlocksBoxes = false, UnlocksBoxesOnExit = false;
    std::optional<bool> AutoUnlockBoxes; // whether new levels open boxes meanwhile
    std::string FreeBundle;              // the shop gives it away meanwhile
    std::string ShopScrollsTo;           // a bundle, at once
    /// It scrolls there when it opens the next time, if it has a special offer; with `resetOnHide` only in this step.
    bool setScrollValueBeforeShopOpen = false, resetOnHide = false;
    std::string ChecksBankItem; // when there is none left of this bundle, the tutorial of the shop is over
    bool ScrollsQuestsToStart = false;
    bool StartsAlbum = false; // the step itself hears at once that the album can be opened
    std::string CompletesFlow;
    std::vector<WindowPart> ShowsOnExit;
    FlowMark Logs = FlowMark::None; // what the log says of the step

    void Describe(Base::Fields& f);
};

/// A tutorial. Its first step is never shown: it says when the others begin. Nor is the last one, where it ends.
struct TutorialFlow {
    std::string FlowID;
    std::vector<TutorialStep> Steps;
    bool CanContinueAfterSave = true; // else it begins anew

    void Describe(Base::Fields& f) {
        FIELDS(f, FlowID);
        f("TutorialSteps", Steps);
        FIELDS(f, CanContinueAfterSave);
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
