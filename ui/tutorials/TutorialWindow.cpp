/*
 * Shows tutorials in one of two forms: a prepared content below the window, chosen by its number,
 * or a tip with a hand at places in the world. `content` holds the active one of the first form,
 * and HideTutorial() clears both forms before a change between them. The skip button is separate:
 * Show() and Hide() set its direction, and Update() slides it there.
 */
#include "ui/tutorials/TutorialWindow.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/time/Clock.h"
#include "match3/screen/guide/TutorialHand.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

// --- the button

void SkipButton::Created() {
    connections += skipButton->Clicked.Subscribe([this] { Clicked.Raise(); });
    UpdatePosition();
}

void SkipButton::Show() { shown = true; }

void SkipButton::Hide(bool instantly) {
    shown = false;
    // Listeners are dropped with each hiding, so they have to subscribe again for the next
    // showing. The connection made in Created() belongs to the inner button and stays.
    Clicked.DisconnectAll();
    if (!instantly) return;
    progress = 0;
    UpdatePosition();
}

void SkipButton::Update() {
    constexpr float ButtonAppearTime = 0.45f;
    const float goal = shown ? 1 : 0, step = Engine::App().clock.Delta() / ButtonAppearTime;
    // The exact comparison works because the step below is clamped to the goal.
    if (progress == goal) return;
    progress = shown ? std::min(goal, progress + step) : std::max(goal, progress - step);
    UpdatePosition();
}

void SkipButton::UpdatePosition() {
    // The curve runs forwards in both directions.
    const float eased = Base::Clamp01(appearCurve.At(shown ? progress : 1 - progress));
    // While hiding at a progress of 0.25, the curve is read at 0.75 and the button is mixed from
    // `showPos` towards `hidePos`.
    skipButton->Object().Rectangle()->SetAnchoredPosition(shown ? Base::Mix(hidePos, showPos, eased)
                                                                : Base::Mix(showPos, hidePos, eased));
}

// --- the window

void TutorialWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, tips, skipButton, touchSize);
}

void TutorialWindow::OnInitialize() {
    // Contents may be active in the template; each has to wait for ShowTutorial().
    for (auto* tutorial : Object().GetAllBelow<TutorialWindowContent>(Engine::Inactive::Too))
        tutorial->Object().SetActive(false);
}

void TutorialWindow::HideTutorial() {
    tips->Hide();
    if (content) content->Object().SetActive(false);
    content = nullptr;
}

void TutorialWindow::SetGestureVision(bool isVisible) const {
    if (isVisible)
        tips->ShowGesture();
    else
        tips->HideGesture();
    // A content can have a hand of its own besides the one in `tips`.
    auto* const hand = content ? content->Object().GetBelow<Puzzle::Match3::TutorialHand>() : nullptr;
    if (hand) hand->SetGestureVision(isVisible);
}

void TutorialWindow::ShowTutorial(TutorialType tutorialType) {
    const auto contents = Object().GetAllBelow<TutorialWindowContent>(Engine::Inactive::Too);
    const auto found =
        std::ranges::find(contents, static_cast<std::int32_t>(tutorialType), &TutorialWindowContent::Type);
    // An unknown number leaves the present tutorial as it is, and one that is shown already isn't
    // restarted.
    if (found == contents.end() || *found == content.Get()) return;
    // Must come before `content` is set, since it switches off and forgets whatever is stored
    // there.
    HideTutorial();
    content = *found;
    content->Object().SetActive(true);
}

void TutorialWindow::Show(TutorialHandAnimationType hand, std::vector<Base::Vector3> positions,
                          const std::string& tutorialCode, bool isAdditional) {
    if (content) HideTutorial();
    // A `fadePower` of 0 means no dimming, so Tips lets touches pass to the game.
    Tip tip{.text = tutorialCode, .look = {.Hand = hand, .fadePower = 0}};
    // Without a camera the tip has no spots: its text is shown, but no hand.
    if (const Engine::Camera* camera = Ui().GameplayCamera.Get())
        for (const Base::Vector3 position : positions) tip.spots.push_back(SpotOf(*camera, position, touchSize));
    const bool isDrag = hand == TutorialHandAnimationType::Move;
    if (isDrag) tips->HideHandAndArrow(); // restarts the hand where the new drag begins
    // Has to be found out before tips->Show(), after which IsShown() is true. A repeated tap tip
    // isn't new, so a hand that was hidden by HideGesture() isn't called back.
    const bool isNew = isDrag || !tips->IsShown() || gesture != hand;
    gesture = hand;
    tips->Show(std::move(tip));
    if (isNew) {
        if (isAdditional)
            tips->HideGesture();
        else
            tips->ShowGesture();
    }
}

void TutorialWindow::ShowTapTutorial(Base::Vector3 worldPos, const std::string& tutorialCode, bool isAdditional) {
    Show(TutorialHandAnimationType::Tap, {worldPos}, tutorialCode, isAdditional);
}

void TutorialWindow::ShowDragTutorial(Base::Vector3 fromPos, Base::Vector3 toPos, const std::string& tutorialCode,
                                      bool isAdditional) {
    Show(TutorialHandAnimationType::Move, {fromPos, toPos}, tutorialCode, isAdditional);
}

} // namespace Dodi
