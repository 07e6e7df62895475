/*
 * Runs the window before a level and the window for lives. The first leaves goals and boosters to
 * a LevelBriefing, which survives hiding while a purchase is under way so that the next Show can
 * carry on with it; the window itself arranges the parts around it and watches the tutorial. The
 * second is filled through setters and reports clicks as signals. Its refill ends by hiding the
 * window, and OnHide is the one place that reports the refill as completed.
 */
#include "meta/screens/LevelWindows.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/scene/PartOf.h"
#include "engine/text/Languages.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "meta/screens/CommonWinstreakView.h"
#include "meta/screens/LabelX2Control.h"
#include "meta/screens/LevelLabels.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Backdrop.h"
#include "widgets/Counter.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"
#include "widgets/LingeringDark.h"

namespace Dodi {

// The next level

void LevelBriefingWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, bottomContent, offer, reward, extraMoves, special, tutorial, winStreakInfoView);
}

void LevelBriefingWindow::OnHide() {
    if (!IsBuying()) briefing.reset(); // the next Show() creates a new one
    tutorial->Hide(true);
    SetupWinStreakTutorial(false);
    // Runs the check for the end of the tutorial right away, since Update is where
    // OnBoosterTutorialFinish is raised.
    Update();
}

// Unlike OnHide, this also drops a briefing in the middle of a purchase.
void LevelBriefingWindow::Clear() {
    briefing.reset();
    ClearSurroundings();
}

void LevelBriefingWindow::ClearSurroundings() const {
    for (const auto& parent : {bottomContent, offer})
        for (auto& child : parent->Children()) child->Destroy();
}

void LevelBriefingWindow::Show(const Puzzle::Match3::LevelPlayer& player, Puzzle::Match3::IBrixMetaGame& host) {
    ClearSurroundings(); // the window may be open already
    // The running briefing keeps the callbacks from its own Show, and the arguments of this call
    // are ignored. The surroundings have been cleared even so, and need to be filled again.
    if (IsBuying()) return;
    briefing.emplace(player, host, Object());
    briefing->Show([this] { OnPlayPressed.Raise(); },
                   [this] {
                       Ui().HideActiveFrame(*this);
                       OnClosePressed.Raise();
                   },
                   [this](Engine::SceneObject& window) {
                       // Looked up in the window that was just passed in, as a space found earlier
                       // belongs to an earlier window. Update copes with a window that has none.
                       offerSpace = window.FindDescendant("film");
                       ShowParts(!IsBuying());
                       if (!IsBuying()) Engine::PartOf<Backdrop>(window).SetEnabled(true);
                   });
}

/// Shows or hides everything that surrounds the goals and boosters.
void LevelBriefingWindow::ShowParts(bool areVisible) const {
    for (const auto& part :
         {bottomContent, offer, special, Engine::Ref(&extraMoves->Object()), Engine::Ref(&reward->Object())}) {
        if (!part) continue;
        // Uses transparency and not SetActive, because the reward and the extra moves switch their
        // own objects on and off. Activating them here would show labels that have nothing to
        // announce.
        part->GetOrAdd<Engine::CanvasGroup>().SetAlpha(areVisible ? 1.0f : 0.0f);
        if (areVisible) part->SetAsLastSibling();
    }
    if (areVisible) reward->UpdateGoalsVisuals(Object()); // the goals are created anew with the window
}

void LevelBriefingWindow::ShowBoosterTutorial() {
    tutorial->Object().SetAsLastSibling();
    tutorial->Show();
    // Makes Update watch the tooltip and raise OnBoosterTutorialFinish once it is no longer
    // visible.
    isTutorialShown = true;
}

void LevelBriefingWindow::SetupWinStreakTutorial(bool isActive) {
    if (!winStreakInfoView) return;
    // Reads the flag before the next line sets it. The first call with true shows the tooltip, a
    // second one passes false and hides it. Calls with false, as from OnHide, don't use up the
    // single showing.
    winStreakInfoView->SetupTutorial(isActive && !wasWinStreakTutorialShown);
    wasWinStreakTutorialShown = wasWinStreakTutorialShown || isActive;
}

void LevelBriefingWindow::Update() {
    // Checked in each frame because content is added to and removed from the offer from outside,
    // without notice to this window.
    if (offerSpace) offerSpace->SetActive(offer->ChildCount() > 0);
    if (!isTutorialShown || tutorial->Visible()) return;
    // Reset before the signal, so that a handler can call ShowBoosterTutorial again without having
    // its new state overwritten.
    isTutorialShown = false;
    OnBoosterTutorialFinish.Raise();
}

std::function<void()> LevelBriefingWindow::OnCloseRequestedByBackButton() {
    return [this] {
        // Checked when the function runs, not when it is returned, because the briefing can be
        // reset in between.
        if (briefing) briefing->HandleBackButton();
    };
}

// Lives

void LivesWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, refilledContainer, emptyContainer, infinityIcon, offers, backdrop, panel, heart, headerText, livesAmount,
           timerText, refilledText, priceText, refillButton, playButton, filmButton, filmPlace, coins);
}

void LivesWindow::OnInitialize() {
    clicks += refillButton->Clicked.Subscribe([this] { OnRefillPressed.Raise(); });
    clicks += filmButton->Clicked.Subscribe([this] { OnFilmPressed.Raise(); });
    clicks += coins->Button()->Clicked.Subscribe([this] { OnCoinsPressed.Raise(); });
    clicks += playButton->Clicked.Subscribe([this] {
        // A click counts only if the channel can be locked; otherwise it is ignored. The other
        // buttons raise their signals without a lock.
        if (Ui().TryToLockChannel()) OnPlayPressed.Raise();
    });
}

void LivesWindow::SetWindowData(bool isRefilled, int price) {
    refilledContainer->SetActive(isRefilled);
    emptyContainer->SetActive(!isRefilled);
    headerText->SetText(Engine::Translate(isRefilled ? "liveswindow.title_l" : "liveswindow.title_ml"));
    priceText->SetText(std::to_string(price));
}

void LivesWindow::SetLivesData(int lives, bool isInfinity) {
    livesAmount->SetText(std::to_string(lives));
    livesAmount->Object().SetActive(!isInfinity);
    infinityIcon->SetActive(isInfinity);
}

void LivesWindow::SetCoins(std::optional<int> count) const {
    // Must be read before the next line changes it. A counter that was hidden gets its number
    // through SetCount, a visible one through ShowCount: after 100, nothing and 150, the 150 is
    // set as if it were the first.
    const bool isNew = !coins->Object().IsActive();
    coins->Object().SetActive(count.has_value());
    if (!count) return;
    if (isNew)
        coins->SetCount(*count);
    else
        coins->ShowCount(*count);
}

void LivesWindow::SetFilm(bool isOffered) const {
    filmButton->Object().SetActive(isOffered);
    // Nothing but OnShow switches the place off again. A call before OnShow would therefore lose
    // the place, so the offer has to be set afterwards.
    if (isOffered) filmPlace->SetActive(true);
}

void LivesWindow::PlayFilmReward() const {
    Engine::CallAfter(LingeringDark::UntilLight, *this, [this] { // the screen is still dark after the video ad
        PlayEffect("ui/Sparks", *heart);
        PlaySound("HudLivesLand");
        // Finishes a punch that is still running, found by the tag set below, so that the next one
        // starts from the heart's normal scale.
        Engine::App().tweens.CompleteAll(*heart);
        Engine::PunchScale(*heart, Base::Vector3::One * 0.3f, 0.14f, 2, 0.3f)
            .SetEase(Engine::Ease::InSine)
            .SetTag(*heart);
    });
}

// The source must be callable: ShowTime uses it at once and without a check, and an empty
// std::function throws when called.
void LivesWindow::SetTimer(std::function<std::string()> timeSource) {
    getTime = std::move(timeSource);
    ShowTime();
}

void LivesWindow::ShowTime() const {
    const std::string text = getTime();
    for (const auto& line : {timerText, refilledText}) line->SetText(text);
}

void LivesWindow::ShowPanel(bool isShown) const {
    for (const auto& part : {backdrop, panel}) part->SetActive(isShown);
}

void LivesWindow::OnShow() {
    filmPlace->SetActive(false);
    ShowPanel(true);
}

void LivesWindow::OnHide() {
    flight.Kill();
    // The flag is cleared before the signal, so a refill is reported once even if a handler hides
    // the window again. Closing without a refill reports nothing.
    if (std::exchange(isRefilling, false)) OnRefilledCompleted.Raise();
}

void LivesWindow::PlayRefill() {
    // Must be set before the window can be hidden. Even the early return below, without any
    // flight, relies on OnHide to report the completed refill.
    isRefilling = true;
    const Engine::Ref<RewardTarget> counter = RewardTarget::Find({"Lives"});
    if (!counter) {
        CustomDebug::Log("MetaScreen not found. Run lives transaction without animations.");
        PlaySound("HudLivesLand");
        return Ui().HideActiveFrame(*this);
    }
    // Hides only the visuals. The window stays open, because the flight runs on its object and
    // Update still has to notice a touch.
    ShowPanel(false);
    // The heart aims at the secondary text of the counter if there is one, and otherwise at the
    // target as a whole.
    const auto* const timeText = counter->Counter() ? counter->Counter()->SecondaryText() : nullptr;
    flight = Fly(Object(), {.trajectory = "flights/Life",
                            .sprite = Engine::PartOf<Engine::Image>(*heart).GetSprite(),
                            .from = heart->Position(),
                            .to = timeText ? &timeText->Object() : &counter->Object(),
                            .onLanded = [counter](int) {
                                // The target can disappear during the flight, so the reference is
                                // tested again on landing.
                                auto* lives = counter ? counter->Counter() : nullptr;
                                if (lives) lives->AddStat(lives->MainText());
                            }});
    flight.OnComplete([this] { Ui().HideActiveFrame(*this); });
}

void LivesWindow::Update() {
    if (getTime) ShowTime();
    if (flight.Exists() && Engine::App().input.WentDown()) flight.CompleteAll();
}

} // namespace Dodi
