#pragma once

#include "merge/window/BeginnersGuide.h"
#include "merge/window/BoardNotices.h"
#include "merge/window/ItemPanel.h"
#include "merge/window/MergeMainWindowSafeArea.h"
#include "merge/window/RewardFlights.h"

namespace MergeGame {

/// What stands around the merge board: the frame "MergeScreen". It shows a running game and passes the player's wishes
/// on to the host.
class MainWindow final : public Dodi::BaseFrame {
public:
    /// Until the game ends or another one is shown.
    void SetGame(MergeController& game);

    Base::Signal<> OnExitRequest, OnMach3StartRequest, OnEventScreenRequest, OnCardsRequest, OnBankRequest;
    Base::Signal<const char*> OnPremiumRequest; // with the window that offers the golden pass

    RewardFlights& Flights() const { return *flights; }
    void ShowEnergyPopup(bool offersAfterwards);
    void ShowShop();
    /// Of a generator: what it gives. Of anything else: its chain.
    void ShowItem(const KnownObjectInfo& item);
    /// How the counters are until their source takes it back; the last one holds, and is to go first.
    void AddHudVisibilityOption(const HudVisibilitySetting& setting);
    void RemoveHudVisibilityOption(const void* source);
    /// The event has an album.
    void SetHasCards(bool newHasCards) { hasCards = newHasCards; }
    /// The host may keep the player for a moment. Until he can go, the buttons for it rest.
    bool CanPlay = true, CanGoHome = true;

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override {
        Apply(nullptr);
        LockInput(false);
    }
    void Update() override;

private:
    void FitScreen();
    void Leave();
    /// What leads away from the board comes when the player has learned to use it.
    void PlayAppearWindow();
    void ShowCounters();
    void ShowButtons();
    void FollowItems(const TutorialStep* step);
    void BringPurchases();
    bool IsPressed() const;
    /// Comes up from below the edge of the window into its place in the row.
    static void SlideUp(const Engine::Button& button);
    void ShowEnergyOffer(const OutOfEnergyOfferInfo& offer);
    /// What a step of a tutorial leaves of the window; null for all of it.
    void Apply(const TutorialStep* step);
    void LockInput(bool isLocked);
    /// For as long as it is open.
    void SetCounters(Dodi::BaseFrame& popup, HudVisibilitySetting setting);
    void ApplyHudVisibilitySetting();

    Engine::Ref<MergeController> game;
    Base::Connections news;
    Base::Vector3 selectedPlace; // where the last selected item was
    bool hasCards = true;
    bool offersPremium = true;             // after the energy popup; else energy for real money
    Base::Connections popupNews, itemNews; // items are shown over the shop, too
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
    // Until a lesson has shown what they are for.
    std::vector<Engine::Ref<Engine::Graphic>> disableOnTutorialGraphics;
    std::vector<Engine::Ref<Engine::Button>> disableOnTutorialButtons;
    BoardNotices notices;
    BeginnersGuide beginnersGuide;
    const TutorialStep* applied = nullptr;
    std::vector<HudVisibilitySetting> hudVisibilitySettings;
    std::map<const Dodi::BaseFrame*, Base::Connection> covering; // windows with settings of their own
    MergeMainWindowSafeArea safeArea;
    bool hasLocked = false;
};

void RegisterWindow(Engine::Content& content);

} // namespace MergeGame
