#pragma once

#include "merge/window/ItemPanel.h"
#include "merge/window/QuestPanel.h"

namespace Puzzle::Match3 {
class TutorialHand;
}

namespace MergeGame {

/// What stands around the merge board: the frame "MergeScreen". It shows a running game and passes the player's wishes
/// on to the host.
class MainWindow final : public Dodi::BaseFrame {
public:
    /// Until the game ends or another one is shown.
    void SetGame(MergeController& game);

    Base::Signal<> OnExitRequest, OnMach3StartRequest, OnEventScreenRequest, OnCardsRequest, OnBankRequest,
        OnPremiumRequest;

    /// The player has got it elsewhere, and sees it come now.
    void ShowReceived(const Purchase& received);
    void ShowEnergyPopup(bool offersAfterwards);
    void ShowShop();
    /// Of a generator: what it gives. Of anything else: its chain.
    void ShowItem(const KnownObjectInfo& item);
    /// The event has an album.
    void SetHasCards(bool newHasCards) { hasCards = newHasCards; }

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [this] { OnExitRequest.Raise(); };
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override { Apply(nullptr); }
    void Update() override;

private:
    /// Keeps clear of notches, and leaves the board its place on screens that are broad for their height.
    void FitScreen();
    /// What leads away from the board comes when the player has learned to use it.
    void PlayAppearWindow();
    void ShowButtons();
    void ShowRefusal(Refusal refusal);
    void FlyRewards(const QuestsManager::Completion& completion);
    void ShowEnergyOffer(const OutOfEnergyOfferSubConfig& offer);
    /// What was bought is seen to come when no window covers it any more.
    void FlyPurchases();
    // What is reserved is released as it lands.
    void FlyCurrency(CurrencyStats BoardLogic::*currency, int amount, CurrencyBar& bar, Base::Vector3 from,
                     float delay);
    void FlyToStack(ObjectType type, int stage, Base::Vector3 from, float delay);
    /// What a step of a tutorial leaves of the window; null for all of it.
    void Apply(const TutorialStep* step);
    /// Shows newcomers what to tap.
    void MoveHand();
    std::optional<Base::Vector3> FindPlaceToTap() const;
    /// A place in the window as the camera of the board has it, and the other way.
    Base::Vector3 OnBoard(Base::Vector3 place) const;
    Base::Vector3 OnWindow(Base::Vector3 placeOnBoard) const;

    Engine::Ref<MergeController> game;
    Base::Connections news;
    std::vector<Purchase> purchases;
    Base::Vector3 selectedPlace; // where the last selected item was
    bool hasCards = true;
    bool offersPremium = true; // after the energy popup; else energy for real money
    Base::Connections popupNews;
    Engine::Ref<CurrencyBar> coinsBar, energyBar;
    Engine::Ref<AlbumButton> albumButton;
    Engine::Ref<ItemBubble> itemBubble;
    Engine::Ref<QuestPanel> questPanel;
    Engine::Ref<BottomPanel> bottomPanel;
    Engine::Ref<StackPanel> stackPanel;
    Engine::Ref<Engine::Button> playButton, shopButton, cardsButton;
    Engine::Ref<Engine::SceneObject> shopNotification, multiplier;
    Engine::Ref<Engine::Text> notice;
    Engine::Ref<Engine::SceneObject> flights;
    Engine::Ref<Puzzle::Match3::TutorialHand> hand;
    const TutorialStep* applied = nullptr;
    Engine::Tween unlocking;
};

void RegisterWindow(Engine::Content& content);

} // namespace MergeGame
