#pragma once

#include "merge/window/BeginnersGuide.h"
#include "merge/window/BoardNotices.h"
#include "merge/window/ItemPanel.h"
#include "merge/window/MergeMainWindowSafeArea.h"
#include "merge/window/RewardFlights.h"
#include "ui/frames/InputManager.h"

#include <optional>

namespace MergeGame {

/// Window around the merge board with counters, quests and buttons (frame "MergeScreen"). It shows a running game, and
/// raises signals when the player wants to open something that belongs to the host.
class MainWindow final : public Dodi::BaseFrame {
public:
    /// Shows a running game, until it ends or another one is set.
    void SetGame(MergeController& game);

    Base::Signal<> OnExitRequest, OnMach3StartRequest, OnEventScreenRequest, OnCardsRequest, OnBankRequest;
    Base::Signal<const char*> OnPremiumRequest; // with the window from which it is requested, or ""

    RewardFlights& Flights() const { return *flights; }
    /// Opens the window with ways to get energy. With `offersAfterwards`, a player who has bought nothing there and
    /// closes it with its close button gets an offer for real money: in turn, the golden pass and energy.
    void ShowEnergyPopup(bool offersAfterwards);
    void ShowShop();
    /// Opens the window about an item: what a generator creates, or the chain of any other item.
    void ShowItem(const KnownObjectInfo& item);
    /// Sets how the counters are shown, until the setting is removed by its source. If there are several, the last one
    /// counts, and should be removed first.
    void AddHudVisibilityOption(const HudVisibilitySetting& setting);
    void RemoveHudVisibilityOption(const void* source);
    /// Sets whether the event has an album, for which the window then has a button.
    void SetHasCards(bool newHasCards) { hasCards = newHasCards; }
    /// Set by the host: false hides the buttons that lead to a level, or home.
    bool CanPlay = true, CanGoHome = true;

    /// The back button doesn't leave the board.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override {
        ApplyRestrictions(nullptr);
        LockInput(false);
    }
    void Update() override;

private:
    void FitScreen();
    void RequestExit();
    /// Plays the appearance of counters, quests and buttons. Buttons that lead away from the board are hidden until the
    /// player has learned to use it.
    void PlayAppearWindow();
    void ShowCounters();
    void ShowButtons();
    void UpdateBubbles(const TutorialStep* step);
    void DeliverPurchases();
    bool IsPressed() const;
    /// Moves a button up from below the edge of the window.
    static void SlideUp(const Engine::Button& button);
    void ShowEnergyOffer(const OutOfEnergyOfferInfo& offer);
    /// Restricts the window to what a step of a tutorial allows. Null: no restriction.
    void ApplyRestrictions(const TutorialStep* step);
    void LockInput(bool isLocked);
    /// Uses this setting for the counters while `popup` is open. Popups above it cover the counters too.
    void SetCounters(Dodi::BaseFrame& popup, HudVisibilitySetting setting);
    void ApplyHudVisibilitySetting();

    Engine::Ref<MergeController> game;
    Base::Connections gameConnections;
    Base::Vector3 selectedPosition; // of the last selected item, in the world of this window
    bool hasCards = true;
    bool hasOfferAfterwards = false; // whether closing the energy popup brings an offer
    bool offersPremium = true;       // next offer after the energy popup; false: energy for real money
    Base::Connections popupConnections, itemConnections; // two, as items are also shown over the shop
    Engine::Ref<CurrencyBar> coinsBar, energyBar;
    Engine::Ref<AlbumButton> albumButton;
    Engine::Ref<PiggyBubbles> piggyBubbles;
    Engine::Ref<ItemBubble> itemBubble;
    Engine::Ref<QuestPanel> questPanel;
    Engine::Ref<BoardMover> questsMover;
    Engine::Ref<BottomPanel> bottomPanel;
    Engine::Ref<StackPanel> stackPanel;
    Engine::Ref<Engine::Button> playButton, shopButton, cardsButton;
    Engine::Ref<Engine::SceneObject> shopNotification, multiplier;
    Engine::Ref<Engine::Text> waitingCards;
    Engine::Ref<RewardFlights> flights;
    // Disabled until a tutorial has shown what they are for.
    std::vector<Engine::Ref<Engine::Graphic>> disableOnTutorialGraphics;
    std::vector<Engine::Ref<Engine::Button>> disableOnTutorialButtons;
    BoardNotices notices;
    BeginnersGuide beginnersGuide;
    const TutorialStep* appliedStep = nullptr;
    std::vector<HudVisibilitySetting> hudVisibilitySettings;
    /// For each open window that changes the counters.
    std::map<const Dodi::BaseFrame*, Base::Connection> counterConnections;
    MergeMainWindowSafeArea safeArea;
    std::optional<Dodi::InputLock> inputLock;
};

void RegisterWindow(Engine::Content& content);

} // namespace MergeGame
