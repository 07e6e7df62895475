#pragma once

#include "merge/rules/AddonConfigs.h"
#include "merge/rules/Events.h"
#include "widgets/TutorialLook.h"

namespace MergeGame {

/// Trigger of a tutorial step: an event, and conditions that must be fulfilled at that moment.
struct TutorialTrigger {
    std::vector<EventType> Events;          // any of these
    std::vector<EventType> EventsIfNoSpace; // used instead while the board is full
    std::vector<EventType> EventsAnyway;    // without the conditions below

    int Energy = 0, Cameras = 0, Coins = 0; // minimum amounts
    int QuestsPassed = 0, BattlePassLevel = 0;
    std::optional<KnownObjectInfo> TopOfStack;
    bool ShopHasQuestTarget = false;
    bool PiggyIsReady = false; // the full piggy on the board, if there is one, must not be recharging

    void Describe(Base::Fields& f);
};

/// Item that is identified by a property.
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

/// Which counters above the board are shown over everything that covers the window, and which can be pressed.
struct HudVisibilitySetting {
    const void* source = nullptr; // identifies the owner of the setting
    bool coinsVisible = false, energyVisible = false, coinsInteractable = false, energyInteractable = false;
    std::string ToString() const;
    void Describe(Base::Fields& f) { FIELDS(f, coinsVisible, energyVisible, coinsInteractable, energyInteractable); }
};

/// Part of the window that a step shows for good when it ends.
enum class WindowPart : std::int32_t { PlayButton, ShopButton, BottomPanel };
ENUM_NAMES(WindowPart, PlayButton, ShopButton, BottomPanel);

/// Marks a step in the log.
enum class FlowMark : std::int32_t { None, Start, Finish };
ENUM_NAMES(FlowMark, None, Start, Finish);

/// One step of a tutorial: what is shown and allowed while it is active.
struct TutorialStep {
    std::vector<TutorialTrigger> Triggers; // all must be fulfilled
    /// Seconds between the last trigger and the next step.
    float DelayBeforeStepComplete = 0;
    /// Seconds after which the event `CompleteStep` is raised; 0: never.
    float CompletesAfter = 0;

    // --- what the player sees

    std::string Text;                               // key of a text; empty: none
    std::map<MergeSkinType, std::string> SkinTexts; // used instead with this skin
    Dodi::TutorialLook Look{.maskMargin{15, 15}, .TextPlace = {{0.5f, 0.605f}}, .needMoveAnimation = false};
    /// The text is in the middle of this part of a window. If that can't be seen, `Look` decides.
    std::string tutorialRootID = "default";
    TutorialItem TextOver = TutorialItem::None; // the text is above this item, or below it without room above
    float viewportX = 0.5f, baseOffset = 250;   // with TextOver: x in fractions of the screen, distance in units
    /// Id of a tutorial. Once it is completed, texts over the selected or the newest item appear without animation.
    std::string deleteTutorialId;
    bool HideOnExit = true, hideFadeOnExit = true; // text, and dimming; false: until the next step
    /// Event that is raised by a touch on the dimming. Without `shouldBlockRaycasts`, such touches reach what is below.
    EventType eventTypeIfRaycastsBlocked = EventType::Tap;
    bool shouldBlockRaycasts = true;

    // Target of the hand and the arrow: the first of these that is set.
    std::string HandPlace;                       // a part of a window
    std::optional<TutorialCell> HandCell;        // with or without an item
    ObjectType HandObject = ObjectType::None;    // two of them to merge, or one to tap
    bool needSpawner = true;                     // only items that react to taps
    std::vector<TutorialCell> OutCells, InCells; // cells of the two items to merge; none: any
    TutorialItem Item = TutorialItem::None;
    Base::Vector2 maskSize{400, 400}; // of the bright area around a piggy, accelerator or bubble

    // Further bright areas. Nothing else can be touched.
    std::vector<std::string> Places; // parts of windows
    std::vector<TutorialCell> Cells;
    struct ScreenArea {
        Base::Vector2 viewportPos{0.5f, 0.5f}; // its middle, in fractions of the screen
        Base::Vector2 anchoredPos;             // offset in units of the window
        Base::Vector2 maskSize{400, 400};
        void Describe(Base::Fields& f) { FIELDS(f, viewportPos, anchoredPos, maskSize); }
    };
    std::vector<ScreenArea> ScreenAreas;

    // --- what the player can do

    struct AllowedObject {
        ObjectType Type = ObjectType::None;
        int Stage = 0;
        bool blockMovement = false, blockTap = false;
        void Describe(Base::Fields& f) {
            f("ObjectType", Type);
            FIELDS(f, Stage, blockMovement, blockTap);
        }
    };
    std::vector<AllowedObject> OnlyObjects;              // none here, and no cells in the next two lists: all
    std::vector<TutorialCell> OnlyOutCells, OnlyInCells; // allow drags from these cells, and to these
    std::vector<TutorialCell> SpawnCells;                // cells where new items may appear; none: all
    std::optional<BottomPanelButtonsEnableInfo> PanelButtons;
    std::optional<HudVisibilitySetting> Hud;
    bool BlocksStack = false;
    /// Seconds for which touches are ignored; negative: as long as the step lasts.
    float LocksInputFor = 0;

    // --- what else changes

    /// Changes the items that generators of one kind create during the step.
    struct SpawnerWeights {
        ObjectType spawnerType = ObjectType::None;
        int stage = 0;
        std::vector<ObjectWeights> targetWeights;
        bool needAutoReset = true; // false: also after the step
        void Describe(Base::Fields& f) { FIELDS(f, spawnerType, stage, targetWeights, needAutoReset); }
    };
    std::vector<SpawnerWeights> Weights;
    std::vector<KnownObjectInfo> DisabledSpawners; // create nothing during the step
    std::vector<KnownObjectInfo> Destroys;         // removes one item of each when the step is completed
    TutorialItem Selects = TutorialItem::None;
    TutorialItem FreeItem = TutorialItem::None; // is selected, and its bubble can be opened for free
    /// Boxes whose level has been reached open some seconds after the step has begun, or after it has ended.
    bool UnlocksBoxes = false, UnlocksBoxesOnExit = false;
    std::optional<bool> AutoUnlockBoxes; // whether new levels open boxes during the step
    std::string FreeBundle;              // is free in the shop during the step
    std::string ShopScrollsTo;           // a bundle
    /// setScrollValueBeforeShopOpen: the shop scrolls there when it is opened the next time, if it has a special offer,
    /// and not at once. resetOnHide: only during this step.
    bool setScrollValueBeforeShopOpen = false, resetOnHide = false;
    std::string ChecksBankItem; // ends the tutorial of the shop if this bundle is sold out
    bool ScrollsQuestsToStart = false;
    bool StartsAlbum = false; // raises AlbumReadyToOpen when the step begins
    std::string CompletesFlow;
    std::vector<WindowPart> ShowsOnExit;
    FlowMark Logs = FlowMark::None; // what is logged about the step

    void Describe(Base::Fields& f);
};

/// A tutorial. The triggers of its first step start it; that step is never shown. The last step isn't shown, either: it
/// marks the end.
struct TutorialFlow {
    std::string FlowID;
    std::vector<TutorialStep> Steps;
    bool CanContinueAfterSave = true; // false: starts again after a restart of the game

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
