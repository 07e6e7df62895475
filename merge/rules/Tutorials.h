#pragma once

#include "merge/rules/Bank.h"
#include "merge/rules/Control.h"
#include "merge/rules/Quests.h"

namespace MergeGame {

/// Runs the tutorials of a merge game, one at a time. It handles events and decides which step is active; TutorialPanel
/// shows that step.
class TutorialManager {
public:
    /// Ids of tutorials. Until the main one is completed, most features are off.
    static constexpr const char *MainFlow = "flow_main", *EnergyFlow = "flow_energy", *ShopFlow = "flow_shop_start",
                                *AlbumFlow = "flow_album";

    struct Game {
        BoardLogic& board;
        MergeControlLogic& control;
        const StackLogic& stack;
        const QuestsManager& quests;
        BankController& bank;
    };
    /// `config` may be null: then there are no tutorials.
    TutorialManager(const Game& game, const TutorialsConfig* config, const TutorialsData* saved);

    Base::Signal<> Saving;
    /// Bundle to which the shop scrolls when it is opened, if there is a special offer. Empty: the top.
    std::string BundleIdToAutoScroll;
    /// Set by the window around the board: true while another window is open. No tutorial begins then.
    std::function<bool()> IsCovered = [] { return false; };

    /// Returns the step that the player is to do, or null.
    const TutorialStep* CurrentStep() const;
    /// Like CurrentStep(), but also returns a completed step until the next one begins.
    const TutorialStep* EnteredStep() const { return running && running->step > 0 ? &running->Step() : nullptr; }
    /// True while the step lets the player only look. Taps are then no events for tutorials, either.
    bool LocksInput() const;
    /// False while a tutorial still waits for its beginning.
    bool HasActiveTutorial() const { return EnteredStep(); }
    /// True once the main tutorial is completed, or a step has shown the play button.
    bool KnowsWindow() const { return game.board.IsMainTutorialCompleted || HasShown(WindowPart::PlayButton); }
    /// True if the tutorial of the shop is completed or active.
    bool KnowsShop() const { return IsTutorialComplete(ShopFlow) || IsShopTutorialActive(); }
    bool IsShopTutorialActive() const { return HasActiveTutorial() && running->flow.FlowID == ShopFlow; }
    /// Returns true if there are no tutorials at all, but false if only this one is missing.
    bool IsTutorialComplete(std::string_view id) const;
    /// True also if there is no main tutorial.
    bool IsMainTutorialCompleted() const;
    /// True if a step has shown this part of the window for good.
    bool HasShown(WindowPart part) const;
    void CompleteCertainTutorial(std::string_view id);
    /// Called when the player has opened the album.
    void CompleteAlbumTutorial() { CompleteCertainTutorial(AlbumFlow); }
    /// Ends the active tutorial early, and undoes its temporary changes.
    void CompleteCurrentTutorial();
    /// For developers.
    void CompleteAllTutorials();

    /// Events are handled in the next frame, so that the code which reports them isn't interrupted.
    void OnEvent(EventType event) { SendEventWithDelay(event, 0); }
    void SendEventWithDelay(EventType event, float delay) { events.push_back({event, delay}); }
    void Tick(float seconds);
    TutorialsData CollectData() const;

    // --- items to which steps refer; null if there is no such item

    const ObjectLogic* Find(TutorialItem item) const;
    /// Returns the cell of an item. For the selected item, also if it has been removed since.
    const CellLogic* FindCell(TutorialItem item) const;
    /// Returns the first item of this type, whatever it can do.
    const ObjectLogic* FindOfKind(ObjectType type) const;
    /// Returns the first item of this type that can be moved. With `needSpawner`, it must react to taps.
    const ObjectLogic* FindToTap(ObjectType type, bool needSpawner = true) const;
    using Cells = std::vector<TutorialCell>;
    /// Returns an item that can be dragged, and one that it merges with. If cells are given, the items must be in them.
    std::pair<const ObjectLogic*, const ObjectLogic*> FindPair(ObjectType type, const Cells& outCells = {},
                                                               const Cells& inCells = {}) const;

private:
    struct Progress {
        const TutorialFlow& flow;
        std::size_t step = 0;
        bool isCompleted = false;
        std::vector<bool> fulfilled; // for each trigger of the step
        const TutorialStep& Step() const { return flow.Steps[step]; }
        /// The step after this one only marks the end, and is never reached.
        bool IsLastStep() const { return step + 2 >= flow.Steps.size(); }
        void GoTo(std::size_t newStep);
    };
    const Progress* FindFlow(std::string_view id) const;
    bool IsFulfilled(const TutorialTrigger& trigger, EventType event) const;
    /// Passes an event to the step. Returns true if all its triggers are fulfilled.
    bool CheckTriggers(Progress& tutorial, EventType event) const;
    void Dispatch(EventType event);
    void Begin(Progress& tutorial);
    void BeginNext();
    /// Handles all events that are due.
    void HandleDueEvents(float seconds);
    void EndCompletedSteps();
    void EndStep();
    void Enter(const TutorialStep& step);
    /// Called when the player has completed the step, which may still last for a moment. Deletes the items that the
    /// step destroys; TutorialPanel hides its text and hand.
    void HideVisuals(const TutorialStep& step);
    void Leave(const TutorialStep& step);
    void Complete(Progress& tutorial);
    void Destroy(const KnownObjectInfo& kind);
    template <class Change>
    void ForGenerators(const KnownObjectInfo& kind, Change&& change) const;
    void ResetGenerators() const;
    /// Passes the state of the tutorials to the board and the bank.
    void UpdateBoardAndBank();

    const Game game;
    std::vector<Progress> flows;
    Progress* running = nullptr;
    float shownFor = 0;    // seconds since the step has begun
    float stepEndsIn = -1; // seconds until a completed step ends; negative: not completed
    struct Event {
        EventType type;
        float remaining; // seconds until it is handled
    };
    std::vector<Event> events;
    std::optional<float> boxesOpenIn; // seconds
    Base::Connections connections;
};

} // namespace MergeGame
