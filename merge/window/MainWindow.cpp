/*
 * Connects the widgets around the merge board to one running game. OnInitialize subscribes them
 * once, with handlers that look up the current game when they fire, while SetGame replaces the
 * subscriptions that belong to a game and hands it to the panels. Update then polls: counters,
 * buttons, bubbles and tutorial limits are worked out from the game's state on each call. What
 * belongs to the host leaves as a signal, and the shop, energy and item windows are opened here.
 * These windows and the tutorial steps share one list of settings for the counters, to which they
 * add and from which they remove their own entry.
 */
#include "merge/window/MainWindow.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Input.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "engine/ui/CanvasRaycastIgnore.h"
#include "engine/ui/Image.h"
#include "engine/window/Screen.h"
#include "merge/rules/Generators.h"
#include "merge/window/EnergyPopup.h"
#include "merge/window/ItemPopups.h"
#include "merge/window/ShopPopup.h"
#include "merge/window/Skins.h"
#include "merge/window/TutorialPanel.h"
#include "ui/frames/UiManager.h"

namespace MergeGame {

void MainWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, coinsBar, energyBar, albumButton, questPanel, questsMover, bottomPanel, stackPanel, playButton,
           shopButton, cardsButton, shopNotification, multiplier, piggyBubbles, itemBubble, waitingCards, flights,
           disableOnTutorialGraphics, disableOnTutorialButtons);
    notices.Describe(f);
    beginnersGuide.Describe(f);
    safeArea.Describe(f);
}

// The handlers stay subscribed when SetGame changes the game, so they must read `game` when they
// fire and may not capture it.
void MainWindow::OnInitialize() {
    // Before the end of the main tutorial nothing leads away from the board.
    const auto listen = [this](auto& source, EventType event, std::function<void()> action) {
        connections += source.Subscribe([this, event, action = std::move(action)](const auto&...) {
            if (!game || !game->GameStarted()) return;
            if (event == EventType::M3Tap && !game->Board().IsMainTutorialCompleted) return;
            // Raised before the action, and also during the main tutorial, when the action itself
            // is left out: a tap on the shop button then raises BankTap without opening the shop.
            // Only M3Tap is held back until that tutorial is completed.
            if (event != EventType::None) game->Board().Happened.Raise(event, nullptr);
            if (game->Board().IsMainTutorialCompleted) action();
        });
    };
    // `request` is kept by reference, so it has to live as long as the subscription, as the
    // signals of this window do.
    const auto forward = [&](auto& source, EventType event, const Base::Signal<>& request) {
        listen(source, event, [&request] { request.Raise(); });
    };
    listen(closeButton->Clicked, EventType::None, [this] { RequestExit(); });
    forward(playButton->Clicked, EventType::M3Tap, OnMach3StartRequest);
    listen(albumButton->Bar().Pressed, EventType::AlbumTap, [this] {
        game->PlaySound("album_click");
        OnEventScreenRequest.Raise();
    });
    forward(cardsButton->Clicked, EventType::None, OnCardsRequest);
    listen(coinsBar->Pressed, EventType::None, [this] {
        game->PlaySound("popup_close"); // even if there is no popup
        Ui().HideActiveFrame("MergeEnergyPopup");
        OnBankRequest.Raise();
    });
    forward(bottomPanel->BankRequested, EventType::None, OnBankRequest);
    forward(itemBubble->BankRequested, EventType::None, OnBankRequest);
    listen(energyBar->Pressed, EventType::None, [this] {
        game->PlaySound("ui_meta_energy_tap");
        ShowEnergyPopup(false);
    });
    listen(shopButton->Clicked, EventType::BankTap, [this] { ShowShop(); });
    // Doesn't go through `listen`, which drops the arguments of a signal, while the item is needed
    // here. The conditions are the same.
    const auto showItem = [this](const KnownObjectInfo& item) {
        if (game && game->GameStarted() && game->Board().IsMainTutorialCompleted) ShowItem(item);
    };
    connections += questPanel->TargetPressed.Subscribe(showItem);
    connections += bottomPanel->InfoRequested.Subscribe(showItem);
    beginnersGuide.Hide();
    connections += Engine::App().screen.Changed.Subscribe([this] { FitScreen(); });
    // Whether a popup covers the counters depends on the popup layer, so the result is worked out
    // again on each change there, even if the list of settings stays as it is.
    for (auto* signal : {&Ui().Popups->OnFrameShowed, &Ui().Popups->OnFrameHided})
        connections += signal->Subscribe([this](const std::string&) { ApplyHudVisibilitySetting(); });
    FitScreen();
}

/// Leaves the board, but not before the main tutorial is completed.
void MainWindow::RequestExit() {
    // Without a running game there is no tutorial to ask about, so the request goes through.
    if (!game || !game->GameStarted() || game->Board().IsMainTutorialCompleted) OnExitRequest.Raise();
}

// The safe area has to be applied first, since it yields both the width used below and the two
// flags for the game. If no game is set yet, SetGame passes the flags on later.
void MainWindow::FitScreen() {
    const float width = safeArea.Apply(Object());
    if (game) game->FitWindow(safeArea.UseSafeAreaUp, safeArea.UseSafeAreaDown);
    // The first quest is aligned with the edge of the board.
    constexpr float DesignedWidth = 1125, QuestMargin = 14;
    const Engine::RectTransform& quests = *questPanel->Object().Rectangle();
    // With an anchor of 0, no offset and a width of 1325, left is -662.5, which is 100 beyond the
    // designed edge at -562.5, so the margin becomes 114. At a width of 1125 or less, the
    // difference is cut off at 0 and the margin stays 14.
    const float left = (quests.AnchorMin().x - 0.5f) * width + quests.LowerLeftOffset().x; // from the middle
    questPanel->SetMargin(std::max(0.0f, -DesignedWidth / 2 - left) + QuestMargin);
}

// `game` is set first, because ApplyHudVisibilitySetting and the handlers read it. The connections
// to the former game are dropped before new ones are made, so its signals no longer reach this
// window.
void MainWindow::SetGame(MergeController& newGame) {
    game = &newGame;
    game->FitWindow(safeArea.UseSafeAreaUp, safeArea.UseSafeAreaDown);
    gameConnections.Clear();
    // Settings of the former game's windows and tutorial steps don't count for the new one; the
    // bars start from the default.
    hudVisibilitySettings.clear();
    albumButton->Begin();
    ApplyHudVisibilitySetting();
    // ApplySkin takes no argument, so the current skin has to be set before it.
    MergeSkinChangeRouter::SetCurrentSkin(game->Board().Config.SkinType);
    if (const auto* skins = Object().Get<MergeSkinChangeRouter>()) skins->ApplySkin();
    game->ReleaseReserved(); // there is no animation for it any more
    questPanel->Show(*game);
    bottomPanel->Show(*game);
    stackPanel->Show(*game);
    flights->Show(*game);
    notices.Follow(*game);
    // The game keeps this function and may call it when the window is gone, so it holds a checked
    // reference instead of `this`. Without the window, nothing counts as covered.
    game->Tutorials().IsCovered = [self = Engine::Ref(this)] {
        return self && !(self->Ui().Windows->IsIdle() && self->Ui().Popups->IsIdle());
    };
    gameConnections += game->Appearing.Subscribe([this] { PlayAppearWindow(); });
    gameConnections += game->Board().Refused.Subscribe([this](Refusal refusal, auto*) {
        if (refusal == Refusal::OutOfEnergy) ShowEnergyPopup(true);
    });
    // A player who has just bought the special offer gets no further offer when the energy popup
    // closes.
    gameConnections += game->SpecialOffer().Bought.Subscribe([this](const auto&) { hasOfferAfterwards = false; });
    gameConnections += game->EnergyOffer().Offered.Subscribe([this](const auto& offer) { ShowEnergyOffer(offer); });
    gameConnections += game->Control().Sold.Subscribe([this] { flights->FlyCoin(selectedPosition); });
    // The panel may be delivered later than it is requested, so window and game are checked again
    // at that time.
    Ui().Tutorials->Show<TutorialPanel>("MergeTutorial", [self = Engine::Ref(this)](TutorialPanel* panel) {
        if (panel && self && self->game) panel->Show(*self->game);
    });
}

void MainWindow::Update() {
    if (!game || !game->GameStarted()) {
        // The lines below that would release the lock are not reached without a running game, so
        // it is released here. Otherwise a game that ends during a tutorial would leave the input
        // locked.
        LockInput(false);
        piggyBubbles->Hide();
        return itemBubble->Hide();
    }
    const TutorialStep* const step = game->Tutorials().EnteredStep();
    ShowCounters();
    ShowButtons();
    UpdateBubbles(step);
    if (game->IsPlayable()) DeliverPurchases();
    ApplyRestrictions(step);
    // The lock also needs an active board: while the board is hidden, a tutorial can't block the
    // rest of the screen.
    LockInput(game->View().Object().IsActive() && game->Tutorials().LocksInput());
    // Worked out after DeliverPurchases, so that flights started in this same call already keep
    // the beginners' guide away.
    const bool isFree = game->IsPlayable() && !game->Tutorials().HasActiveTutorial() && !flights->ShowsPurchases();
    if (isFree)
        beginnersGuide.Show(*game, *questPanel);
    else
        beginnersGuide.Hide();
    if (game->IsPlayable() && IsPressed()) game->Board().Happened.Raise(EventType::Tap, nullptr);
}

void MainWindow::ShowCounters() {
    const BoardLogic& board = game->Board();
    coinsBar->SetValue(board.Coins.Amount());
    energyBar->SetValue(board.Energy.Amount(), board.Host.MaximalEnergy(), board.Host.SecondsToRestoreEnergy());
    albumButton->Refresh(board);
    // While some cameras are reserved, the label keeps its former state; it is brought up to date
    // when the reserved amount is back at 0.
    if (const int waiting = board.Host.UnclaimedCardStages(); board.Cameras.ReservedAmount() == 0) {
        waitingCards->Object().Parent()->SetActive(waiting > 0);
        waitingCards->SetText(std::to_string(waiting));
    }
    shopNotification->SetActive(!game->Bank().UserHasSeenOffers());
    multiplier->SetActive(board.Host.IsMultiplierActive());
}

/// Updates the bubbles beside items. The selected item only has one while a tutorial speaks of it: the panel below the
/// board says the same.
void MainWindow::UpdateBubbles(const TutorialStep* step) {
    const ObjectLogic* const selected = game->Control().SelectedObject();
    const ObjectView* const view = selected ? game->View().ViewOf(*selected) : nullptr;
    // Without a view, the last position is kept. The coin that flies after a sale starts from it,
    // even if the sold item has no view any more.
    if (view) selectedPosition = ToWindowPosition(*game, *this, view->Object().Position());
    const bool isExplained = step && std::ranges::find(step->Places, "bubble") != step->Places.end();
    itemBubble->Follow(*game, isExplained && view ? selected : nullptr, selectedPosition);
    piggyBubbles->Follow(*game);
}

/// Lets purchases and rewards fly to their places, unless a window covers the board. The one that sells energy may stay
/// open, and rewards of a new level don't wait until its window has closed.
void MainWindow::DeliverPurchases() {
    // Three cases: a new level flies at once and counts as uncovered, even under a window. With
    // the energy popup open, purchases fly, but FlyPurchases is told that the board is covered.
    // Under another window, such as the shop, they wait for a later Update.
    const bool isNewLevel = flights->BringsNewLevel(), isCovered = !Ui().Windows->IsIdle() && !isNewLevel;
    const bool isBoardVisible = Ui().Popups->IsIdle() && !game->Board().Host.IsSellingPremium() &&
                                (!isCovered || Ui().FindActiveFrame("MergeEnergyPopup"));
    if (isNewLevel || isBoardVisible) flights->FlyPurchases(isCovered);
}

/// True if the player has just touched something other than the board and a tutorial's dimming, which report touches
/// themselves.
bool MainWindow::IsPressed() const {
    const Engine::Input& input = Engine::App().input;
    // The scene is only searched in a frame in which a touch begins; in all others the result is
    // false at once.
    const auto* const dispatcher = input.WentDown() ? Engine::App().scenes.Find<Engine::EventDispatcher>() : nullptr;
    if (!dispatcher) return false;
    const Engine::SceneObject* const hit = dispatcher->HitAt(input.PointerPosition()).object.Get();
    // A touch that hits no object at all counts as a press too.
    return !hit || (hit != &game->View().Object() && !hit->GetAbove<Engine::CanvasRaycastIgnore>() &&
                    !hit->GetAbove<TutorialPanel>());
}

/// The bars pop up one after the other, the quests come down, and the buttons come up.
void MainWindow::PlayAppearWindow() {
    float delay = 0.15f;
    for (Engine::SceneObject* part : {&coinsBar->Object(), &energyBar->Object(), &albumButton->Object()}) {
        // The delay grows before it is used, so the three bars start after 0.23, 0.31 and 0.39.
        Engine::PopIn(*part, 0.35f, part->LocalScale().x).SetDelay(delay += 0.08f);
    }
    questsMover->Move();
    for (const auto& button : {shopButton, cardsButton, playButton})
        if (button->Object().IsLive()) SlideUp(*button);
}

void MainWindow::SlideUp(const Engine::Button& button) {
    // Set at once and not by the animation, so that the button doesn't stand in its final place
    // during the delay before the move.
    button.Object().SetLocalPosition({0, -420, 0});
    // Only upwards, since the button may be making room for the stack.
    Engine::MoveLocalAxisTo(button.Object(), 1, 0, 0.45f).SetEase(Engine::Ease::OutBack).SetDelay(0.15f);
}

void MainWindow::ShowButtons() {
    // ShowButtons runs on each Update, so only a change of state may start the slide. Without the
    // comparison, the button would be thrown back to its start again and again.
    const auto show = [](Engine::SceneObject& root, const Engine::Button& button, bool isShown) {
        if (root.IsActive() == isShown) return;
        root.SetActive(isShown);
        if (isShown) SlideUp(button);
    };
    const bool canLeave = game->Board().IsMainTutorialCompleted;
    const TutorialManager& tutorials = game->Tutorials();
    const bool isFullyKnown = tutorials.KnowsWindow();
    // A tutorial that has shown the shop button makes it visible even before the main tutorial is
    // completed.
    const bool hasShop = (canLeave && tutorials.KnowsShop()) || tutorials.HasShown(WindowPart::ShopButton);
    show(*playButton->Object().Parent(), *playButton, isFullyKnown);
    show(playButton->Object(), *playButton, CanPlay); // its neighbours leave room for it meanwhile
    show(*cardsButton->Object().Parent(), *cardsButton, canLeave && hasCards);
    show(*shopButton->Object().Parent(), *shopButton, hasShop);
    if (const bool hasExit = isFullyKnown && CanGoHome; closeButton->Object().IsActive() != hasExit) {
        closeButton->Object().SetActive(hasExit);
        if (hasExit) Engine::PopIn(closeButton->Object());
    }
    // Called again on each Update once the tutorial has shown the panel, so Appear has to bear
    // repeated calls.
    if (tutorials.HasShown(WindowPart::BottomPanel)) bottomPanel->Appear();
    for (const auto& graphic : disableOnTutorialGraphics) graphic->SetEnabled(isFullyKnown);
    for (const auto& button : disableOnTutorialButtons) button->SetEnabled(isFullyKnown);
}

void MainWindow::ApplyRestrictions(const TutorialStep* step) {
    // Steps are compared by address, and only a change does any work. This keeps repeated calls
    // from adding the same counter setting twice.
    const TutorialStep* const previous = std::exchange(appliedStep, step);
    if (previous == step) return;
    // A step with default values stands in for null, so the lines below also lift the restrictions
    // of the step before.
    static const TutorialStep NoRestrictions;
    const TutorialStep& current = step ? *step : NoRestrictions;
    bottomPanel->SetButtonsEnabling(current.PanelButtons.value_or(BottomPanelButtonsEnableInfo::GetTrue()));
    // The setting of the former step goes before the new one is added, so that both never count
    // together. The address of the step is its key, so a step has to stay in place while it is
    // applied.
    if (previous && previous->Hud) RemoveHudVisibilityOption(previous);
    if (current.Hud) {
        HudVisibilitySetting hud = *current.Hud;
        hud.source = step;
        AddHudVisibilityOption(hud);
    }
    if (std::ranges::find(current.Places, "item") != current.Places.end()) bottomPanel->Appear();
    stackPanel->SetInteractable(!current.BlocksStack);
    if (current.ScrollsQuestsToStart) questPanel->ResetScrollPosition();
}

void MainWindow::LockInput(bool isLocked) {
    if (!isLocked)
        inputLock.reset();
    else if (!inputLock)
        inputLock.emplace(Ui(), "InputLockTutorialAction", Dodi::InputManager::LockLevel::LockAllInput);
}

void MainWindow::AddHudVisibilityOption(const HudVisibilitySetting& setting) {
    hudVisibilitySettings.push_back(setting);
    ApplyHudVisibilitySetting();
}

void MainWindow::RemoveHudVisibilityOption(const void* source) {
    if (hudVisibilitySettings.empty()) return Engine::Log::Warning("Hud visibility settings is zero-lenght");
    // Windows may close in another order than they have opened, and none may leave its setting behind.
    if (hudVisibilitySettings.back().source != source)
        Engine::Log::Warning(Base::Format("trying to remove visibility setting with wrong source [{0}]",
                                          std::to_string(reinterpret_cast<std::uintptr_t>(source))));
    // Removes the entry wherever it stands. If the list holds shop and item window and the shop
    // closes first, there is a warning, but the setting of the item window stays and still counts.
    std::erase_if(hudVisibilitySettings, [source](auto& setting) { return setting.source == source; });
    ApplyHudVisibilitySetting();
}

void MainWindow::ApplyHudVisibilitySetting() {
    // Without any setting the bars are not lifted, but can be pressed.
    static constexpr HudVisibilitySetting Default{nullptr, false, false, true, true};
    HudVisibilitySetting current = hudVisibilitySettings.empty() ? Default : hudVisibilitySettings.back();
    // A popup above the window that shows the counters also covers them.
    if (current.source && current.source == Ui().Windows->Served() && Ui().Popups->Served()) current = {};
    coinsBar->SetLifted(current.coinsVisible);
    energyBar->SetLifted(current.energyVisible);
    const bool isTutorialOver = game && game->GameStarted() && game->Board().IsMainTutorialCompleted;
    if (!isTutorialOver) return; // tutorials decide what can be pressed
    coinsBar->SetInteractable(current.coinsInteractable);
    energyBar->SetInteractable(current.energyInteractable);
}

// --- windows

template <class Popup>
static void Open(Dodi::FrameManager& layer, const char* name, std::function<void(Popup&)> fill) {
    // The frame may arrive after this call has returned, so `fill` is moved into the callback. It
    // isn't called for null or for a frame of another class, since the cast then gives null.
    layer.Show(name, [fill = std::move(fill)](Dodi::BaseFrame* frame) {
        if (auto* popup = dynamic_cast<Popup*>(frame)) fill(*popup);
    });
}

void MainWindow::SetCounters(Dodi::BaseFrame& popup, HudVisibilitySetting setting) {
    setting.source = &popup;
    AddHudVisibilityOption(setting);
    // The popup's address is the key both here and in the list of settings. When the same frame is
    // shown again, its entry is replaced instead of a second one being added.
    counterConnections[&popup] =
        popup.OnHidden.Subscribe([this, source = &popup] { RemoveHudVisibilityOption(source); });
}

void MainWindow::ShowShop() {
    Open<ShopPopup>(*Ui().Windows, "MergeShopPopup", [this](ShopPopup& shop) {
        // Shop, energy popup and energy offer share these connections, so filling one of them
        // disconnects the one filled before.
        popupConnections.Clear();
        popupConnections += shop.BankRequested.Subscribe([this] { OnBankRequest.Raise(); });
        popupConnections += shop.PremiumRequested.Subscribe([this] { OnPremiumRequest.Raise("MergeShopPopup"); });
        popupConnections += shop.InfoRequested.Subscribe([this](const KnownObjectInfo& item) { ShowItem(item); });
        SetCounters(shop, {.coinsVisible = true, .coinsInteractable = true});
        shop.Show(*game);
    });
}

void MainWindow::ShowItem(const KnownObjectInfo& item) {
    // ItemPopup::Stage dereferences the chain without a check and takes the stage with at(), so an
    // unknown item must be turned away before a window opens.
    const ObjectStagesConfig* const chain = game->Board().Config.Find(item.type);
    const ObjectStage* const stage = chain ? chain->FindStage(item.stage) : nullptr;
    if (!stage) return;
    // The item is copied, because the reference may have ended by the time the frame is there.
    const auto fill = [this, item](ItemPopup& popup) {
        itemConnections.Clear();
        itemConnections += popup.BankRequested.Subscribe([this] { OnBankRequest.Raise(); });
        // The empty setting lies on top of the shop's while an item is shown over it. When this
        // popup hides, the shop's setting counts again.
        SetCounters(popup, {});
        popup.Show(*game, item);
    };
    if (stage->Find<GeneratorConfig>()) return Open<ItemPopup>(*Ui().Popups, "MergeGeneratorsPopup", fill);
    Open<ChainsPopup>(*Ui().Popups, "MergeChainPopup", [this, fill](ChainsPopup& popup) {
        // Has to come first, since `fill` clears itemConnections and would drop the two
        // subscriptions below.
        fill(popup);
        itemConnections += popup.GeneratorRequested.Subscribe([this](const KnownObjectInfo& item) { ShowItem(item); });
        itemConnections += popup.ShopRequested.Subscribe([this] {
            // If the item was opened from the shop, that window is still there and isn't opened a
            // second time.
            if (!Ui().FindActiveFrame("MergeShopPopup")) ShowShop();
        });
    });
}

void MainWindow::ShowEnergyPopup(bool offersAfterwards) {
    // Kept in a member instead of the lambda, since a purchase can still withdraw the offer while
    // the popup is open.
    hasOfferAfterwards = offersAfterwards;
    Open<EnergyPopup>(*Ui().Windows, "MergeEnergyPopup", [this](EnergyPopup& popup) {
        popupConnections.Clear();
        popupConnections += popup.BankRequested.Subscribe([this] { OnBankRequest.Raise(); });
        popupConnections += popup.PlayRequested.Subscribe([this] { OnMach3StartRequest.Raise(); });
        popupConnections += popup.PremiumRequested.Subscribe([this] { OnPremiumRequest.Raise(""); });
        popupConnections += popup.Refused.Subscribe([this] {
            if (!hasOfferAfterwards) return;
            // The turn changes with each refusal: first the pass, then energy, then the pass
            // again. If it is the pass's turn but the host has no premium offer, energy is offered
            // instead and the turn is still used up.
            const bool isPremium = std::exchange(offersPremium, !offersPremium);
            if (isPremium && game->Board().Host.PremiumOffer()) return OnPremiumRequest.Raise("");
            game->EnergyOffer().TryShow();
        });
        SetCounters(popup, {.coinsVisible = true, .energyVisible = true});
        popup.Show(*game);
    });
}

void MainWindow::ShowEnergyOffer(const OutOfEnergyOfferInfo& offer) {
    Open<EnergyOfferPopup>(*Ui().Popups, "MergeOfferEnergy", [this, offer](EnergyOfferPopup& popup) {
        // A function instead of a fixed text, as the popup may ask again when the game is no
        // longer running. It has to be set before Show below, which already calls it.
        popup.Price = [this, id = offer.storeId] {
            return game && game->GameStarted() ? game->Purchaser().TryGetPrice(id) : "";
        };
        popup.Offer().Show(offer.energyCount, offer.coinsCount, offer.discount, popup.Price());
        popupConnections.Clear();
        popupConnections += popup.OnBuyPressed.Subscribe([this, offer] { game->EnergyOffer().TryBuy(offer); });
    });
}

// Has to run before the frames of this window and its popups are loaded, as the content learns of
// their component and config classes here.
void RegisterWindow(Engine::Content& content) {
    content.components.Add<MainWindow, CurrencyBar, ItemPicture, AlbumButton, StackPanel, BottomPanel, ItemBubble>();
    content.components.Add<PiggyBubble, PiggyBubbles>();
    content.components.Add<NotEnoughSpaceLabel, BackgroundReflectionsPanel>();
    content.components.Add<QuestPanel, QuestItem, TargetItem, TutorialPanel, TutorialPlace>();
    content.components.Add<RewardFlights, PurchasedView>();
    content.components.Add<MergeSkinChangeRouter>();
    content.configs.Add<RewardFlightsConfig>();
    content.configs.Add<MergeSkinsConfig>();
    content.components
        .Add<ShopPopup, SpecialOffer, PassOffer, BigBundle, SmallBundle, EnergyPopup, EnergyOfferPopup, OfferPlates>();
    content.components.Add<ChainsPopup, GeneratorsPopup, ChainItem, ItemSource>();
}

} // namespace MergeGame
