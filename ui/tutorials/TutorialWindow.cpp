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
    Place();
}

void SkipButton::Show() { shown = true; }

void SkipButton::Hide(bool instantly) {
    shown = false;
    Clicked.DisconnectAll();
    if (!instantly) return;
    way = 0;
    Place();
}

void SkipButton::Update() {
    constexpr float ButtonAppearTime = 0.45f;
    const float goal = shown ? 1 : 0, step = Engine::App().clock.Delta() / ButtonAppearTime;
    if (way == goal) return;
    way = shown ? std::min(goal, way + step) : std::max(goal, way - step);
    Place();
}

void SkipButton::Place() {
    const float progress = Base::Clamp01(appearCurve.At(shown ? way : 1 - way)); // the curve runs forwards both ways
    skipButton->Object().Rectangle()->SetAnchoredPosition(shown ? Base::Mix(hidePos, showPos, progress)
                                                                : Base::Mix(showPos, hidePos, progress));
}

// --- the window

void TutorialWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, tips, skipButton, touchSize);
}

void TutorialWindow::OnInitialize() {
    for (auto* each : Object().GetAllBelow<TutorialWindowContent>(Engine::Inactive::Too))
        each->Object().SetActive(false);
}

void TutorialWindow::HideTutorial() {
    tips->Hide();
    if (content) content->Object().SetActive(false);
    content = nullptr;
}

void TutorialWindow::SetGestureVision(bool isSeen) const {
    isSeen ? tips->ShowGesture() : tips->HideGesture();
    auto* const hand = content ? content->Object().GetBelow<Puzzle::Match3::TutorialHand>() : nullptr;
    if (hand) hand->SetGestureVision(isSeen);
}

void TutorialWindow::ShowTutorial(TutorialType tutorialType) {
    const auto all = Object().GetAllBelow<TutorialWindowContent>(Engine::Inactive::Too);
    const auto wanted = std::ranges::find(all, static_cast<std::int32_t>(tutorialType), &TutorialWindowContent::Type);
    if (wanted == all.end() || *wanted == content.Get()) return;
    HideTutorial();
    content = *wanted;
    content->Object().SetActive(true);
}

void TutorialWindow::Show(TutorialHandAnimationType hand, std::vector<Base::Vector3> places,
                          const std::string& tutorialCode, bool isAdditional) {
    if (content) HideTutorial();
    Tip tip{.text = tutorialCode, .look = {.Hand = hand, .fadePower = 0}};
    if (const Engine::Camera* camera = Ui().GameplayCamera.Get())
        for (const Base::Vector3 place : places) tip.spots.push_back(SpotOf(*camera, place, touchSize));
    const bool isDrag = hand == TutorialHandAnimationType::Move;
    if (isDrag) tips->Rest(); // restarts the hand where the new drag begins
    const bool isNew = isDrag || !tips->IsShown() || gesture != hand;
    gesture = hand;
    tips->Show(std::move(tip));
    if (isNew) isAdditional ? tips->HideGesture() : tips->ShowGesture();
}

void TutorialWindow::ShowTapTutorial(Base::Vector3 worldPos, const std::string& tutorialCode, bool isAdditional) {
    Show(TutorialHandAnimationType::Tap, {worldPos}, tutorialCode, isAdditional);
}

void TutorialWindow::ShowDragTutorial(Base::Vector3 fromPos, Base::Vector3 toPos, const std::string& tutorialCode,
                                      bool isAdditional) {
    Show(TutorialHandAnimationType::Move, {fromPos, toPos}, tutorialCode, isAdditional);
}

} // namespace Dodi
