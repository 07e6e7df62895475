#pragma once

#include "merge/rules/Bank.h"
#include "merge/rules/Control.h"
#include "merge/rules/Quests.h"

namespace MergeGame {

/// Leads the player through the tutorials of a merge game, one at a time. It hears of events and decides which step it
/// is; a window shows that.
class TutorialManager {
public:
    /// What the player learns first. Until then nothing else is to be had.
    static constexpr const char *MainFlow = "flow_main", *EnergyFlow = "flow_energy", *ShopFlow = "flow_shop_start",
                                *AlbumFlow = "flow_album";

    struct Game {
        BoardLogic& board;
        MergeControlLogic& control;
        const StackLogic& stack;
        const QuestsManager& quests;
        BankController& bank;
    };
    /// Without a config there is nothing to learn.
    TutorialManager(const Game& game, const TutorialsConfig* config, const TutorialsData* saved);

    Base::Signal<> Saving;
    /// Where the shop begins the next time, while it has a special offer; empty: at the top.
    std::string BundleIdToAutoScroll;

    /// What the player is to do; null while he may do what he likes.
    const TutorialStep* CurrentStep() const;
    /// The same, and the step that is done until it makes room for the next one.
    const TutorialStep* EnteredStep() const { return running && running->step > 0 ? &running->Step() : nullptr; }
    /// The player is to look first. A touch that has begun before that doesn't count either.
    bool LocksInput() const;
    bool HasActiveTutorial() const { return running; }
    /// Nothing of the window is kept from the player any more.
    bool KnowsWindow() const { return game.board.IsMainTutorialCompleted || HasBroughtUp(WindowPart::PlayButton); }
    /// The player has been shown the shop, or is just being shown it.
    bool KnowsShop() const { return IsTutorialComplete(ShopFlow) || IsShopTutorialActive(); }
    bool IsShopTutorialActive() const { return running && running->flow.FlowID == ShopFlow; }
    /// Never when there are others, but not this one.
    bool IsTutorialComplete(std::string_view id) const;
    /// Also when there is none.
    bool IsMainTutorialCompleted() const;
    /// A lesson has brought it up for good, whether or not it was its time.
    bool HasBroughtUp(WindowPart part) const;
    void CompleteCertainTutorial(std::string_view id);
    /// The player has found the way to his photos.
    void CompleteAlbumTutorial() { CompleteCertainTutorial(AlbumFlow); }
    /// Before its time: whatever it has changed is as it was.
    void CompleteCurrentTutorial();
    /// For developers.
    void CompleteAllTutorials();

    /// They count in the next frame, so that nobody is interrupted.
    void OnEvent(EventType event) { SendEventWithDelay(event, 0); }
    void SendEventWithDelay(EventType event, float delay) { events.push_back({event, delay}); }
    void Tick(float seconds);
    TutorialsData CollectData() const;

    // --- what steps point at; null when there is no such item

    const ObjectLogic* Find(TutorialItem item) const;
    /// Where it is, or was: a lesson may speak of a selected item that was thrown away.
    const CellLogic* FindCell(TutorialItem item) const;
    /// The first of this kind, whatever it can do.
    const ObjectLogic* FindOfKind(ObjectType type) const;
    /// The first that may move; with `needSpawner` it is one to tap.
    const ObjectLogic* FindToTap(ObjectType type, bool needSpawner = true) const;
    using Cells = std::vector<TutorialCell>;
    /// One that can be dragged, and one that it merges with; the first ones in certain cells, if there are any.
    std::pair<const ObjectLogic*, const ObjectLogic*> FindPair(ObjectType type, const Cells& outCells = {},
                                                               const Cells& inCells = {}) const;

private:
    struct Progress {
        const TutorialFlow& flow;
        std::size_t step = 0;
        bool isCompleted = false;
        std::vector<bool> triggers; // of the step
        const TutorialStep& Step() const { return flow.Steps[step]; }
        /// Nobody gets to the one behind it.
        bool IsLastStep() const { return step + 2 >= flow.Steps.size(); }
        void GoTo(std::size_t newStep);
    };
    const Progress* FindFlow(std::string_view id) const;
    bool Holds(const TutorialTrigger& trigger, EventType event) const;
    /// Whether the step is done with it.
    bool Hear(Progress& flow, EventType event) const;
    void Dispatch(EventType event);
    void Begin(Progress& flow);
    void BeginNext();
    /// All events of a frame, those that are due.
    void HearEvents(float seconds);
    void EndStep();
    void Enter(const TutorialStep& step);
    /// The player has done it; it may still last for a moment.
    void HideVisuals(const TutorialStep& step);
    void Leave(const TutorialStep& step);
    void Complete(Progress& flow);
    void Destroy(const KnownObjectInfo& kind);
    template <class Change>
    void ForGenerators(const KnownObjectInfo& kind, Change&& change) const;
    void ResetGenerators() const;
    void Refresh();

    const Game game;
    std::vector<Progress> flows;
    Progress* running = nullptr;
    float shownFor = 0; // seconds since the step has come
    float left = -1;    // seconds until the step that is done makes room for the next one
    struct Event {
        EventType type;
        float left; // seconds until it counts
    };
    std::vector<Event> events;
    std::optional<float> boxesOpenIn; // seconds
    Base::Connections connections;
};

} // namespace MergeGame
