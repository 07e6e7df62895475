#include "ui/tutorials/TutorialWindow.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"
#include "engine/ui/UiMoves.h"
#include "engine/window/Screen.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

// --- the hand

void TutorialHand::Created() {
    if (panel) panelPlace = panel->Rectangle()->AnchoredPosition();
}

void TutorialHand::Point(Base::Vector2 from, Base::Vector2 to, const std::string& message, bool isAdditional) {
    const auto* canvas = Object().GetAbove<Engine::Canvas>();
    const Engine::View view = Engine::ViewOf(canvas ? canvas->GetCamera() : nullptr);
    const float depth = view.DepthOf(Object().Position());
    fromPos = view.ScreenToWorld({from.x, from.y, depth});
    toPos = view.ScreenToWorld({to.x, to.y, depth});
    if (text) text->SetText(message);
    if (panel) {
        // Not over what the player is looking for.
        const bool isHigh = std::max(from.y, to.y) > Engine::App().screen.Size().y * 0.62f;
        panel->Rectangle()->SetAnchoredPosition(panelPlace - Base::Vector2{0, isHigh ? 700.0f : 0});
        panel->SetActive(!message.empty());
    }
    SetGestureVision(!isAdditional);
}

void TutorialHand::SetGestureVision(bool isSeen) {
    waitTime = 0;
    moving.Kill();
    if (!hand) return;
    hand->SetActive(isSeen);
    if (isSeen) Move();
}

void TutorialHand::Update() {
    constexpr float ComesBackAfter = 4;
    if (!hand || hand->IsActive()) return;
    waitTime += Engine::App().clock.Delta();
    if (waitTime > ComesBackAfter) SetGestureVision(true);
}

void TutorialHand::Move() {
    const auto press = [&](float scale) {
        return Engine::ScaleTo(*hand, Base::Vector3::One * scale, 0.2f).SetEase(Engine::Ease::InOutSine);
    };
    hand->SetPosition(fromPos);
    hand->SetLocalScale(Base::Vector3::One);
    moving = Engine::NewSequence();
    moving.Append([this] { hand->SetPosition(fromPos); }).AppendPause(0.15f).Append(press(0.82f));
    if (fromPos != toPos) moving.Append(Engine::MoveTo(*hand, toPos, 1).SetEase(Engine::Ease::InOutSine));
    moving.Append(press(1)).AppendPause(0.25f);
    moving.SetLoops(Engine::Tween::Endless).TieTo(*hand);
}

// --- the button

void SkipButton::Created() {
    connections += skipButton->Clicked.Subscribe([this] { Clicked.Raise(); });
}

void SkipButton::SlideTo(Base::Vector2 place, float seconds) {
    sliding.Kill();
    auto& rectangle = *skipButton->Object().Rectangle();
    if (seconds > 0)
        sliding = Engine::MoveAnchoredTo(rectangle, place, seconds);
    else
        rectangle.SetAnchoredPosition(place);
}

void SkipButton::Show() {
    shown = true;
    SlideTo(showPos, 0.45f);
}

void SkipButton::Hide(bool instantly) {
    shown = false;
    Clicked.DisconnectAll();
    SlideTo(hidePos, instantly ? 0 : 0.45f);
}

// --- the window

void TutorialWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("tutorialsHolder", tutorialsHolder)("hand", hand)("skipButton", skipButton);
}

void TutorialWindow::OnInitialize() {
    for (auto& content : tutorialsHolder->Children()) content->SetActive(false);
}

void TutorialWindow::Show(Engine::SceneObject& content) {
    if (current == &content) return;
    HideTutorial();
    current = &content;
    content.SetActive(true);
}

void TutorialWindow::ShowTutorial(std::string_view name) {
    if (Engine::SceneObject* content = tutorialsHolder->FindChild(name)) Show(*content);
}

Base::Vector2 TutorialWindow::ToScreen(Base::Vector3 worldPos) const {
    return Engine::ViewOf(Ui().GameplayCamera.Get()).WorldToScreen(worldPos).XY();
}

void TutorialWindow::ShowTapTutorial(Base::Vector3 worldPos, const std::string& tutorialCode, bool isAdditional) {
    ShowDragTutorial(worldPos, worldPos, tutorialCode, isAdditional);
}

void TutorialWindow::ShowDragTutorial(Base::Vector3 fromPos, Base::Vector3 toPos, const std::string& tutorialCode,
                                      bool isAdditional) {
    Show(hand->Object());
    const std::string* message = Engine::App().languages.Find(tutorialCode);
    hand->Point(ToScreen(fromPos), ToScreen(toPos), message ? *message : tutorialCode, isAdditional);
}

void TutorialWindow::HideTutorial() {
    if (current) current->SetActive(false);
    current = nullptr;
}

void TutorialWindow::HideGesture() {
    if (current && current == &hand->Object()) hand->SetGestureVision(false);
}

} // namespace Dodi
