#include "features/cleaning/CleaningWindow.h"

#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/input/Input.h"
#include "engine/motion/Moves.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Clock.h"
#include "engine/ui/RectTransform.h"
#include "ui/frames/UiManager.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Dodi {

using Engine::App;

void CleaningWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, mask, sponge, spongeScaleFactor, hint, finger, shine, skipButton);
}

void CleaningWindow::OnInitialize() {
    events += skipButton->Clicked.Subscribe([this] { mask->Reveal(); });
    events += mask->Rubbed.Subscribe([this](Base::Vector2) {
        idle = 0;
        isRubbed = true;
        hint->SetActive(false);
        finger->Hide();
    });
    events += mask->RevealProgressChanged.Subscribe([this](float, bool isClean) {
        if (!isClean) return;
        for (const auto& part : {sponge, hint}) part->SetActive(false);
        finger->Hide();
        skipButton->Object().SetActive(false);
        StartRoutine(LastDustGoes());
    });
}

Engine::Routine CleaningWindow::LastDustGoes() {
    co_await Engine::Seconds(0.5);
    if (const auto done = std::exchange(onCleaned, nullptr)) done();
}

/// Returns the middle part of a picture, cut to the proportions of the screen.
static Engine::Sprite Covering(Engine::Sprite picture, Base::Vector2 screen) {
    const float scale = std::min(picture.pixelSize.x / screen.x, picture.pixelSize.y / screen.y);
    const Base::Vector2 seen = screen * scale;
    const Base::Vector2 corner = picture.rectangle.Min() + (picture.pixelSize - seen) / 2 - picture.trimmed;
    picture.rectangle = {corner.x, corner.y, seen.x, seen.y};
    picture.pixelSize = seen;
    picture.trimmed = {};
    return picture;
}

void CleaningWindow::Show(const Dust& dust, std::function<void()> cleaned) {
    onCleaned = std::move(cleaned);
    hintAfter = dust.hintAfter;
    idle = 0;
    const Base::Vector2 size = Object().Rectangle()->OwnRect().Size();
    const Engine::Sprite picture = Covering(*dust.picture, size);
    mask->Restore(&picture);
    mask->RevealAt(dust.progressToFinish);
    mask->SetBrushRadius(spongeScaleFactor * sponge->Rectangle()->OwnRect().height / 2 / size.y);
    mask->Wipe({0.5f, 0.5f}); // the sponge starts in the middle
    sponge->SetActive(true);
    sponge->SetLocalPosition({});
    hint->SetActive(dust.isFirstTime);
    finger->Hide();
    if (dust.isFirstTime) ShowFinger();
    shine->SetActive(false);
    skipButton->Object().SetActive(true);
}

/// Returns false while the player presses the skip button.
bool CleaningWindow::IsSpongeHeld() const {
    return App().input.IsHeld() && skipButton->GetState() != Engine::Control::State::Pressed;
}

/// Animates the sponge: it sways slowly while it rests, and quickly while it wipes.
void CleaningWindow::MoveSponge(float delta) {
    const bool isHeld = IsSpongeHeld();
    if (std::exchange(isWiping, isHeld) != isHeld) App().haptics.Play(Engine::Haptic::Medium);
    way += delta * (isWiping ? 20.0f : 2.5f);
    const float swing = std::sin(way);
    sponge->SetLocalEuler({0, 0, swing * (isWiping ? 9.0f : 3.0f)});
    sponge->SetLocalScale(Base::Vector3::One * (isWiping ? 1.0f : 1 + 0.03f * swing));
}

void CleaningWindow::ShowFinger() {
    const Base::Vector2 size = Object().Rectangle()->OwnRect().Size();
    const float height = (mask->ThickestHeight() - 0.5f) * size.y, side = size.x * 0.38f;
    finger->Show(TutorialHandAnimationType::Move, {-side, height - 30}, {side, height + 30});
}

/// Lets the sponge follow the finger, and return to the middle when the finger is lifted.
void CleaningWindow::Update() {
    const float delta = App().clock.Delta();
    if (sponge->IsActive()) MoveSponge(delta);
    idle += delta;
    if (idle >= hintAfter && onCleaned && !mask->IsRevealed() && !finger->Object().IsActive()) ShowFinger();
    const auto* canvas = Object().Get<Engine::Canvas>();
    const auto touched = Object().Rectangle()->ScreenToLocal(App().input.PointerPosition(), canvas->GetCamera());
    const Base::Vector2 goal = IsSpongeHeld() ? touched.value_or(Base::Vector2()) : Base::Vector2();
    const Base::Vector3 now = sponge->LocalPosition();
    sponge->SetLocalPosition(now + (Base::Vector3(goal.x, goal.y, now.z) - now) * std::min(delta * 22, 1.0f));
    if (isRubbed && sponge->IsActive()) mask->RubTo(sponge->Position(), !wasRubbed);
    wasRubbed = std::exchange(isRubbed, false);
}

void CleaningWindow::Shine(std::function<void()> done) { StartRoutine(PlayShine(std::move(done))); }

Engine::Routine CleaningWindow::PlayShine(std::function<void()> done) {
    shine->SetActive(true);
    Ui().SoundManager().Play("UiSuccess");
    Engine::PopIn(*shine, 0.4f).TieTo(*shine);
    co_await Engine::Seconds(1.6);
    Ui().HideActiveFrame(*this);
    done();
}

} // namespace Dodi
