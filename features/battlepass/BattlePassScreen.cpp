/*
 * Shows a pass and plays what the player has won in it since the last visit. Show() fills texts,
 * price, levels and progress from the pass; Present() then starts one routine that runs preview,
 * tips and progress animations in this order. Leaving, skipping and the natural end all go through
 * TrySkip(), which takes markAllSeen out before calling it, so progress is marked as seen once per
 * presentation. Forget() drops markAllSeen uncalled. Claims and purchases leave through OnClaim
 * and OnBuy, and the tips wait for their outcome by watching the pass and the sale routine.
 */
#include "features/battlepass/BattlePassScreen.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "features/battlepass/BattlePassSkins.h"
#include "features/battlepass/BattlePassWindows.h"
#include "features/common/InstructionWindow.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/PriceButton.h"
#include "ui/tutorials/Tips.h"
#include "ui/widgets/LiveText.h"
#include "widgets/Effects.h"
#include "widgets/Vibrations.h"

#include <algorithm>

namespace Dodi {

using Engine::App;
using Track = BattlePassController::Track;

static constexpr const char* Blocker = "BlockInputWindow";

void BattlePassScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, title, eventNameTicket, premiumTicket, price, timer, premiumActive, buyButton, tutorial);
    f("inputLocker", inputLocker, {.child = "Panel/Locker"});
    FIELDS(f, tutorialScrollVibrationSequence, tutorPopupVibrationSequence, claimRewardVibrationSequence);
    progress.Describe(f);
    levels.Describe(f);
    f.Action<&BattlePassScreen::TrySkip>("TrySkip", this);
    f.Action<&BattlePassScreen::SetTicketName>("SetTicketName", this);
}

void BattlePassScreen::OnInitialize() {
    closeButton->Object().SetAsLastSibling(); // stays above the locker, which blocks touches
    for (auto& button : {buyButton, premiumTicket})
        clicks += button->Clicked.Subscribe([this] {
            if (Ui().TryToLockChannel()) Buy();
        });
    levels.Initialize();
    levels.OnBuy = [this] { Buy(); };
    levels.OnClaim = [this](int level, Track track) { OnClaim(level, track); };
}

/// A player who leaves has seen everything.
void BattlePassScreen::OnHide() { TrySkip(); }

/// The screen can't be closed during the first scroll through all rewards.
std::function<void()> BattlePassScreen::OnCloseRequestedByBackButton() {
    if (!Ui().FindActiveFrame(Blocker)) return BaseFrame::OnCloseRequestedByBackButton();
    return [] {};
}

// Keeps the routine of the offer, because the last tip in ShowTips() waits for it to start and
// then to end.
void BattlePassScreen::Buy() {
    if (OnBuy) sale = OnBuy();
}

// --- content

void BattlePassScreen::Show(const BattlePassController& pass, std::function<std::string()> goldenPrice,
                            const ScreenContent& content) {
    BattlePassSkinChangeRouter::ApplySkin(Object(), pass.Config.SkinId);
    // Writes the event name into the ticket too, so the ticket's own name must be set after it.
    // The rules take their name from the title, so they come later still.
    SetEventName(Engine::Translate(pass.Config.NameKey));
    SetTicketName(pass.Config.PremiumName());
    SetNameInRules(Object(), title->GetText());
    timer->Show(content.timeLeft);
    buyButton->Object().SetActive(!pass.Save.IsPremiumActive);
    if (!pass.Save.IsPremiumActive) price->Follow(std::move(goldenPrice));
    premiumActive->SetActive(pass.Save.IsPremiumActive);
    premiumTicket->SetEnabled(!pass.Save.IsPremiumActive); // for owners it is only a label
    levels.Show(pass);
    // Level 0 exists only if the pass has levels. The extra belongs to its golden reward and is
    // put on the view that levels.Show() has just filled.
    if (pass.LevelCount() > 0) levels.ViewOf(0, Track::Premium).ShowExtra(content.extraIcon, content.extraText);
    progress.Show(pass);
}

void BattlePassScreen::SetEventName(const std::string& localizedName) {
    title->SetText(localizedName);
    SetTicketName(localizedName);
}

void BattlePassScreen::SetTicketName(const std::string& localizedName) { eventNameTicket->SetText(localizedName); }

void BattlePassScreen::PlayRewardsRise(int level, Track track, std::span<const RewardInfo> rewards) {
    PlaySound("PassClaim");
    StartVibrationSequence(claimRewardVibrationSequence);
    levels.ViewOf(level, track).PlayRewardsRise(rewards);
}

void BattlePassScreen::AnimatePremiumUnlocked() { levels.BreakLocks(); }

// --- progress since the last visit

void BattlePassScreen::Present(const BattlePassController& pass, std::function<void()> save) {
    // Both callbacks keep a reference to the pass, so it must outlive the presentation, or
    // Forget() must be called before it goes.
    finishTip = [&pass, save](int step) {
        pass.Tutorial.OnTutorialStepFinished(step);
        save();
    };
    markAllSeen = [this, &pass, save] {
        // Read before the loop, which removes the difference between presented and current
        // progress.
        const bool isNew = !pass.GetNotPresentedLevelsChain().empty();
        for (auto& level : pass.Save.LevelProgress) level.LastPresentedProgress = level.CurrentProgress;
        const int keys = pass.BankKeys();
        // The exchange stands first so that it also runs when levels are new; behind isNew it
        // would be skipped and the old count would stay. With 3 keys presented and 5 now, it
        // stores 5, and 3 != 5 leads to a save.
        if (std::exchange(pass.Save.LastPresentedBankKeys, keys) != keys || isNew) save();
        levels.Show(pass);
        progress.Show(pass);
    };
    presenting.Start(this, [this, &pass, save] { return RunPresentation(pass, save); });
}

// The routine can be stopped at any of its waits, so everything it may have left on is turned off
// here: running level animations, the blocking popup, the tip and the locker.
void BattlePassScreen::StopPresentation() {
    presenting.Stop();
    levels.Complete();
    Ui().HideActiveFrame(Blocker);
    tutorial->Hide();
    inputLocker->SetActive(false);
}

void BattlePassScreen::Forget() {
    // Cleared first, so that the TrySkip() in OnHide() finds nothing to do and does not touch a
    // pass that is gone.
    markAllSeen = nullptr;
    StopPresentation();
}

void BattlePassScreen::TrySkip() {
    // Taken out before it is called, so a second call, such as from OnHide() after the
    // presentation has ended, returns at once.
    const auto complete = std::exchange(markAllSeen, nullptr);
    if (!complete) return;
    StopPresentation();
    complete();
}

Engine::Routine BattlePassScreen::RunPresentation(const BattlePassController& pass, std::function<void()> save) {
    const std::vector<int> chain = pass.GetNotPresentedLevelsChain();
    const bool isNew = !chain.empty(), isAllCompleted = pass.AllLevelsCompleted();
    // With all levels completed, the exchange is not reached and the flag stays as it was.
    // Otherwise it is set and saved before the preview plays, so a preview that is broken off does
    // not come again.
    const bool isFirstTime = !isAllCompleted && !std::exchange(pass.Save.FirstTimeRewardsTreeShown, true);
    if (isFirstTime) save();
    // A player who has completed everything needs no tips. This must precede the next line, which
    // reads the state of the tutorial again.
    if (isAllCompleted && pass.Tutorial.IsNeedTutorial()) finishTip(BattlePassTutorialController::Finished);
    const bool needsTutorial = pass.Tutorial.IsNeedTutorial();

    tutorial->Hide();
    inputLocker->SetActive(true);
    // Puts the list and the progress back to what the player saw last, so that the animations
    // below have a start to play from.
    if (isNew) {
        levels.ShowSeen(pass, chain.front());
        progress.ShowSeen(pass, chain.front());
    }
    // The first case that holds wins. With 30 levels and new ones from 4 on, the first visit
    // starts at 30, past the last level, for the preview; a player still in the tutorial starts at
    // 0, and others at 4.
    levels.JumpTo(isAllCompleted || isFirstTime ? pass.LevelCount()
                  : needsTutorial               ? 0
                  : isNew                       ? chain.front()
                                                : pass.ActualLevel());
    if (isFirstTime) co_await PlayPreview(pass);
    // The tips ask for real touches on rewards and buttons, so the locker is off while they run
    // and on again for the animations.
    inputLocker->SetActive(false);
    co_await ShowTips(pass);
    inputLocker->SetActive(true);
    if (!needsTutorial) co_await progress.PlayGoals(pass, chain); // the tips show the current progress
    co_await progress.PlayBankGains(pass, isNew ? nullptr : &levels.Bank(), Object());
    if (isNew) co_await levels.PlayProgress(pass);
    TrySkip(); // also stops this routine, but the next line is still carried out
    // A later visit has no new levels, so this offer comes once. A player who leaves earlier stops
    // the routine at a wait and never gets here.
    if (isNew && isAllCompleted) Buy();
}

/// Scrolls through all rewards.
Engine::Routine BattlePassScreen::PlayPreview(const BattlePassController& pass) {
    progress.Show(pass);
    PlaySound("[Pass-Audio] tutorial_scroll");
    StartVibrationSequence(tutorialScrollVibrationSequence);
    const auto runningToken = std::make_shared<bool>(true); // expires with this routine
    // The popup may appear only after the routine was stopped, when StopPresentation() has found
    // nothing to hide. The expired token tells the callback to hide it then.
    const auto hideIfStopped = [&ui = Ui(), routine = std::weak_ptr(runningToken)](BaseFrame*) {
        if (routine.expired()) ui.HideActiveFrame(Blocker);
    };
    Ui().Popups->Show(Blocker, ShowingQueueType::ReplaceServed, hideIfStopped);
    co_await Engine::Seconds(0.15);
    co_await levels.ScrollThroughAll();
    Ui().HideActiveFrame(Blocker);
}

/// Shows three tips: the first until the player claims the reward, the second until a touch, the third until the player
/// opens the offer of the golden pass. If the player leaves before, the same tip comes again the next time.
Engine::Routine BattlePassScreen::ShowTips(const BattlePassController& pass) {
    using Tutorial = BattlePassTutorialController;
    const BattlePassRewardView &freeReward = levels.ViewOf(0, Track::Free),
                               &goldenReward = levels.ViewOf(0, Track::Premium);
    // A spot is a function that finds the area when called, so the touch handler below compares
    // with where the close button is at that moment.
    const Spot closeSpot = SpotOf(closeButton->Object()),
               rulesSpot = SpotOf(Object().GetBelow<InstructionButton>()->Object());
    bool isTouched = false;
    // A touch on the close button does not count, or leaving would pass for having read the tip.
    const Base::Connection touch = tutorial->Touched.Subscribe([&](bool) {
        const auto closeArea = closeSpot();
        isTouched = !closeArea || !closeArea->Contains(App().input.PointerPosition());
    });
    const auto show = [&](const char* term, std::vector<Spot> spots) {
        isTouched = false;
        PlaySound("[Pass-Audio] tutor_popup");
        StartVibrationSequence(tutorPopupVibrationSequence);
        // Needs at least one spot in the list: claim button and row become claim button, close
        // button and row.
        spots.insert(spots.begin() + 1, closeSpot); // always second, so that its highlight stays in place
        tutorial->Show({.text = pass.Config.Term(term),
                        .spots = std::move(spots),
                        .look = {.Hand = TutorialHandAnimationType::Tap}});
    };
    while (pass.Tutorial.CurrentStep() <= Tutorial::PremiumRewardTip) {
        const int step = pass.Tutorial.CurrentStep();
        levels.AllowManualScroll(false); // if the highlighted row were scrolled away, no touch would work
        progress.Show(pass);             // the current progress, as at home
        if (step == Tutorial::FreeRewardTip) {
            show("tip.free", {SpotOf(freeReward.ClaimButton()), SpotOf(freeReward.Object())});
            // Also ends when the reward is no longer active, as no claim could follow then.
            co_await Engine::Until([&] { return pass.IsClaimed(0, Track::Free) || !freeReward.Object().IsActive(); });
            tutorial->Hide();
            co_await Engine::Until([&] { return !freeReward.IsRising(); });
        } else if (step == Tutorial::ProgressKeysTip) {
            show("tip.keys", {SpotOf(progress.Place()), rulesSpot});
            co_await Engine::Until([&] { return isTouched; });
            co_await Engine::Seconds(0.3); // stays dimmed until the next tip, unless the player opens the rules
            if (Ui().Popups->Served()) tutorial->Hide();
            co_await Engine::Until([this] { return !Ui().Popups->Served(); });
        } else {
            levels.ShowPresent(pass); // players who don't want to buy anything can still claim what is free
            std::vector<Spot> spots{SpotOf(goldenReward.Object())};
            // If levels 1 and 2 have free rewards to claim, the spots are the golden reward, then
            // those two; show() adds the close button after the first.
            for (int level = 0; level < pass.LevelCount(); ++level)
                if (pass.CanClaim(level, Track::Free))
                    spots.push_back(SpotOf(levels.ViewOf(level, Track::Free).Object()));
            const bool isEachInSight = std::ranges::all_of(spots, [](const Spot& spot) { return spot().has_value(); });
            if (!isEachInSight) { // the list can't be scrolled during the tip, so the player could not claim them
                tutorial->Hide(); // the last tip may still be shown
                finishTip(step);
                levels.JumpTo(pass.ActualLevel());
                break;
            }
            show("tip.premium", std::move(spots));
            co_await Engine::Until([&] { return sale.IsRunning() || pass.Save.IsPremiumActive; });
            tutorial->Hide();
            // Saved before waiting for the sale, so the tip does not return if the player leaves
            // during it.
            finishTip(step);
            co_await sale; // a purchase leads the player away from here
            break;
        }
        finishTip(step);
    }
    // Reached from both breaks and from the normal end of the loop, so the scroll lock never
    // outlasts the tips.
    levels.AllowManualScroll(true);
}

} // namespace Dodi
