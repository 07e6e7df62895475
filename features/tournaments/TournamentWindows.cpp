/*
 * Views of the tournament feature: they draw the data they are given and raise signals, to which
 * the controllers subscribe. The screen keeps its cards and fills them with new data on each
 * Show(), adding copies of the sample when there are too few. The coin flights and the countdown
 * take a callback instead, hide their own frame at the end, and then call it to continue with the
 * next step. The flights merely illustrate payments that are made elsewhere.
 */
#include "features/tournaments/TournamentWindows.h"

#include "app/configs/FeatureRecords.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Routine.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "features/common/PrizeView.h"
#include "features/leaderboards/RatingPosition.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "widgets/Counter.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"
#include "widgets/LingeringDark.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::Ease;

// --- TournamentCard

void TournamentCard::Describe(Base::Fields& f) {
    FIELDS(f, nameText, details, buttonText, lockText, prize, prizeText, cardButton, actionButton, infoButton, emblem,
           coin, placeBadge, lock, tutorial);
}

void TournamentCard::Created() {
    connections += cardButton->Clicked.Subscribe([this] {
        // An unlocked card passes the click on, while a locked one shakes its lock. Clicks during
        // a shake are ignored, so that shakes don't pile up.
        if (data.unlockLevel == 0) return Clicked.Raise();
        if (!shaking.Exists()) shaking = ShakeLock(*lock);
    });
    connections += infoButton->Clicked.Subscribe([this] { Clicked.Raise(); });
    connections += actionButton->Clicked.Subscribe([this] { ButtonClicked.Raise(); });
}

Engine::SceneObject& TournamentCard::ActionButton() const { return actionButton->Object(); }

void TournamentCard::Fill(const TournamentCardData& newData) {
    data = newData;
    // Place 0 means a tournament on offer; a joined one has a place from 1 up. An offer at unlock
    // level 12 is therefore locked, and can't be joined.
    const bool isLocked = data.unlockLevel > 0, canJoin = data.place == 0 && !isLocked;
    nameText->SetText(data.name);
    details->SetText(data.details);
    placeBadge->Object().SetActive(data.place > 0);
    placeBadge->SelectForPosition(data.place);
    prize->Object().SetActive(data.prize > 0);
    prize->Show(RewardInfo::HardCurrency(data.prize));
    prizeText->SetText(ShortFormat(data.prize));
    emblem->SetActive(data.prize == 0);
    // An empty text means that there is nothing to do, as with a running tournament.
    actionButton->Object().SetActive(!data.button.empty() && !isLocked);
    buttonText->SetText(data.button);
    coin->SetActive(data.hasFee);
    lock->SetActive(isLocked);
    // A card that can be joined opens its details through the info button, and the card itself
    // doesn't react. Locked and joined cards have no info button, and are clickable as a whole.
    infoButton->Object().SetActive(canJoin);
    cardButton->SetInteractable(!canJoin);
    lockText->SetText(Base::Format(Engine::Translate("cascade.annonce.timer_text"), data.unlockLevel));
    tutorial->SetActive(data.needTutorial && !isLocked);
}

// --- TournamentScreen

void TournamentScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, historyTab, notifyIcon, list, scroll, emptyHint, coins, infoButton, cardSample, headingSample);
}

void TournamentScreen::OnInitialize() {
    connections += historyTab->Changed.Subscribe([this](bool isHistory) {
        // Both tabs share one list. The history's position must be stored before TabChanged, whose
        // handler fills the list with the other cards, and restored after it, when the history
        // cards are back. Stopping the scroll keeps leftover movement from shifting the new
        // position.
        Engine::RectTransform& cards = *scroll->Content();
        if (!isHistory) historyPosition = cards.AnchoredPosition();
        TabChanged.Raise();
        scroll->Stop();
        // On the first visit there is no stored position, and the list starts at the top.
        if (isHistory && historyPosition)
            cards.SetAnchoredPosition(*historyPosition);
        else
            scroll->SetPosition({0, 1});
    });
    connections += infoButton->Clicked.Subscribe([this] { InfoPressed.Raise(); });
    connections += coins->Button()->Clicked.Subscribe([this] { CoinsPressed.Raise(); });
}

void TournamentScreen::OnShow() {
    // The history keeps its position when the screen is shown again; the other tab starts at the
    // top.
    if (!CurrentTabIsHistory()) scroll->SetPosition({0, 1});
}

bool TournamentScreen::CurrentTabIsHistory() const { return historyTab->IsOn(); }
void TournamentScreen::SetNotify(bool hasRewards) const { notifyIcon->SetActive(hasRewards); }

void TournamentScreen::Show(const std::vector<TournamentCardData>& data) {
    while (cards.size() < data.size()) {
        auto& card = Engine::Copy(*cardSample, list.Get());
        // The id is read at the time of the click, because the same card is filled with other data
        // later.
        connections += card.Clicked.Subscribe([this, &card] { CardClicked.Raise(card.Data().Id); });
        connections += card.ButtonClicked.Subscribe([this, &card] {
            // If the lock is refused, the click is dropped before anything changes.
            if (!Ui().TryToLockChannel()) return;
            card.HideTutorial(); // the player has followed the tutorial
            // Undoes the scroll lock that Show() sets for the tutorial.
            scroll->dragEnabled = true;
            ActionClicked.Raise(card.Data().Id);
        });
        cards.emplace_back(&card);
    }
    for (const auto& oldHeading : std::exchange(headings, {})) oldHeading->DestroyNow();
    // Goes over the cards, not the data, so that spare ones get hidden: with 5 cards and 3
    // entries, the last two are switched off and keep their old data.
    for (std::size_t i = 0; i < cards.size(); ++i) {
        cards[i]->Object().SetActive(i < data.size());
        if (i >= data.size()) continue;
        cards[i]->Fill(data[i]);
        if (data[i].heading.empty()) continue;
        auto& heading = Engine::Copy(*headingSample, list.Get());
        heading.SetText(data[i].heading);
        // The heading takes the index of its card and pushes it back by one, so it stands directly
        // above it.
        heading.Object().SetSiblingIndex(cards[i]->Object().SiblingIndex());
        headings.emplace_back(&heading.Object());
    }
    emptyHint->SetActive(data.empty() && CurrentTabIsHistory());
    // The list can't be scrolled while the tutorial points at its first card.
    scroll->dragEnabled = std::ranges::none_of(data, &TournamentCardData::needTutorial);
    if (scroll->dragEnabled) return;
    scroll->Stop();
    scroll->SetPosition({0, 1});
}

Engine::SceneObject* TournamentScreen::EnterButton(int cardId) const {
    const auto card = std::ranges::find_if(cards, [&](auto& candidate) { return candidate->Data().Id == cardId; });
    return card == cards.end() ? nullptr : &(*card)->ActionButton();
}

// --- TournamentRewardsWindow

void TournamentRewardsWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, clickBlocker, targetBounce, bounceTargetSpeed);
}

void TournamentRewardsWindow::OnInitialize() {
    connections += clickBlocker->Clicked.Subscribe([this] { Skip(); });
}

void TournamentRewardsWindow::Play(const MetaScreenStatisticsContainer& counter, Engine::Sequence coins,
                                   std::function<void()> done, bool blockInput, bool canSkip) {
    // If the frame that holds the counter is hidden, the flight is skipped, because its coins
    // would have nowhere to go.
    if (auto* below = counter.Object().GetAbove<BaseFrame>()) leaving = below->OnHidden.Subscribe([this] { Skip(); });
    clickBlocker->Object().SetActive(blockInput);
    clickBlocker->SetInteractable(canSkip);
    // The callback holds its own handle to this flight. The member may already refer to a newer
    // one when the callback runs.
    currentSequence = std::move(coins);
    // Closes the window when all coins are counted, even if the player has skipped the flight.
    currentSequence.OnEnd([this, coins = currentSequence, done = std::move(done)] {
        // A flight that was killed ends without being complete. It must neither close the window,
        // which the next flight may be using, nor call `done`.
        if (!coins.IsComplete()) return;
        // Hidden before `done`, which may open the next frame.
        Ui().HideActiveFrame(*this);
        done();
    });
}

void TournamentRewardsWindow::PlayIncreaseCoinsAnimation(MetaScreenStatisticsContainer& counter, int amount,
                                                         std::function<void()> done, bool blockInput, bool canSkip) {
    // Completes the flight before, so that its `done` is still called and its coins are counted
    // before new ones are added.
    Skip();
    Play(counter, counter.Receive(Object(), "flights/Coins", Object().Position(), amount), std::move(done), blockInput,
         canSkip);
}

void TournamentRewardsWindow::PlayDecreaseCoinsAnimation(MetaScreenStatisticsContainer& counter,
                                                         Engine::SceneObject& target, int amount,
                                                         std::function<void()> done, bool blockInput, bool canSkip) {
    // Unlike a prize, an earlier fee is dropped without its `done`; otherwise that tournament
    // would be joined as well.
    currentSequence.Kill();
    counter.ShowCount(counter.Count() - amount); // the flight only shows where the coins go
    constexpr float minDuration = 2.3f;          // seconds; minimum for the whole animation
    // The target is held by a Ref and checked on each landing, as it can be gone while coins are
    // in the air.
    const auto onLanded = [this, target = Engine::Ref(&target)](int) {
        if (!target) return;
        PlayEffect("ui/Sparks", *target);
        // Finishes the bounce of the coin before, which is found by its tag. Otherwise the new
        // bounce would start from a half-changed scale, and the button could stay too large or too
        // small.
        Engine::App().tweens.CompleteAll(*target);
        Engine::PunchScale(*target, Vector3::One * targetBounce, bounceTargetSpeed)
            .SetEase(Ease::InSine)
            .SetTag(*target);
    };
    Engine::Sequence coins = Fly(Object(), {.trajectory = "flights/EntryFee",
                                            .sprite = counter.Picture(),
                                            .from = counter.Icon().Position(),
                                            .to = &target,
                                            .amount = amount,
                                            .onLanded = onLanded,
                                            .isPaid = true});
    // The empty step at 2.3 seconds stretches a shorter flight: one of 1.5 seconds lasts 2.3,
    // while one of 3 keeps its length.
    Play(counter, coins.Insert(minDuration, [] {}), std::move(done), blockInput, canSkip);
}

// --- PlayTournamentPopup and TournamentCountdown

void PlayTournamentPopup::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, title, detailsText, feeText, playButton, prizeViews);
}

void PlayTournamentPopup::OnInitialize() {
    connections += playButton->Clicked.Subscribe([this] {
        // The popup goes first, because the handler of PlayPressed may open the bank or the window
        // with the flying fee.
        Ui().HideActiveFrame(*this);
        PlayPressed.Raise();
    });
}

void PlayTournamentPopup::Fill(const std::string& name, const std::string& details, int fee,
                               std::span<const FeatureRewardPackConfig> prizes) const {
    title->SetText(name);
    detailsText->SetText(details);
    feeText->SetText(std::to_string(fee));
    // Goes over the views, so prizes beyond their number are not shown, and spare views are
    // hidden.
    for (std::size_t i = 0; i < prizeViews.size(); ++i) {
        if (i < prizes.size())
            prizeViews[i]->Show(prizes[i], nullptr);
        else
            prizeViews[i]->Hide();
    }
}

void TournamentCountdown::Play(std::function<void()> done) {
    // Stops a countdown that is still running, so that its `done` isn't called in addition to the
    // new one.
    StopRoutines();
    StartRoutine(Count(std::move(done)));
}

// `done` is taken by value, because the routine goes on after Play() has returned. A reference
// would no longer be valid then.
Engine::Routine TournamentCountdown::Count(std::function<void()> done) {
    Engine::SceneObject& object = number->Object();
    Ui().SoundManager().Play(sfx);
    // Each number shrinks from double to normal size in 0.25 seconds and stays for 0.45, so 3, 2,
    // 1 take about 2.1 seconds in all.
    for (int count = 3; count > 0; --count) {
        number->SetText(std::to_string(count));
        object.SetLocalScale(Vector3::One * 2);
        co_await Engine::ScaleTo(object, Vector3::One, 0.25f).SetEase(Ease::OutBack);
        co_await Engine::Seconds(0.45);
    }
    Ui().HideActiveFrame(*this);
    LingeringDark::End(); // no other window follows, so the screen must not stay dark
    done();
}

} // namespace Dodi
