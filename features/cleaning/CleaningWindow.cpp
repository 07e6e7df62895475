/*
 * Lets the player wipe dust off a mask with a sponge that trails the finger. The mask's Rubbed
 * signal only sets a flag; Update() moves the sponge, rubs the mask at the sponge's position and
 * clears the flag for the next frame. Once the mask reports that it is clean, the tools disappear
 * and `cleaned` is called after a short pause. The window stays open until its owner calls
 * Shine(), which closes it.
 */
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
    // Skipping reveals the whole mask and so ends the same way as wiping, through
    // RevealProgressChanged below.
    events += skipButton->Clicked.Subscribe([this] { mask->Reveal(); });
    events += mask->Rubbed.Subscribe([this](Base::Vector2) {
        idleTime = 0;
        isRubbed = true;
        hint->SetActive(false);
        finger->Hide();
    });
    events += mask->RevealProgressChanged.Subscribe([this](float, bool isClean) {
        if (!isClean) return;
        for (const auto& part : {sponge, hint}) part->SetActive(false);
        finger->Hide();
        skipButton->Object().SetActive(false);
        StartRoutine(ReportCleanRoom());
    });
}

Engine::Routine CleaningWindow::ReportCleanRoom() {
    co_await Engine::Seconds(0.5);
    // The callback is taken out before the call, so a repeated report cannot run it twice. An
    // empty `onCleaned` also keeps Update() from showing the hand again.
    if (const auto done = std::exchange(onCleaned, nullptr)) done();
}

/// Returns the middle part of a picture, cut to the proportions of the screen.
static Engine::Sprite CropToScreen(Engine::Sprite picture, Base::Vector2 screen) {
    // The smaller ratio makes the cut fit inside the picture. For a picture of 2000 x 1000 and a
    // screen of 1000 x 800, the scale is min(2, 1.25) = 1.25, the visible part is 1250 x 1000, and
    // 375 pixels are cut off on the left and on the right.
    const float scale = std::min(picture.pixelSize.x / screen.x, picture.pixelSize.y / screen.y);
    const Base::Vector2 visibleSize = screen * scale;
    // The trimmed offset is worked into the corner here and cleared below, or it would count
    // twice. `picture` is a copy, so the loaded sprite keeps its own rectangle.
    const Base::Vector2 corner = picture.rectangle.Min() + (picture.pixelSize - visibleSize) / 2 - picture.trimmed;
    picture.rectangle = {corner.x, corner.y, visibleSize.x, visibleSize.y};
    picture.pixelSize = visibleSize;
    picture.trimmed = {};
    return picture;
}

void CleaningWindow::Show(const Dust& dust, std::function<void()> cleaned) {
    onCleaned = std::move(cleaned);
    hintAfter = dust.hintAfter;
    idleTime = 0;
    const Base::Vector2 screenSize = Object().Rectangle()->OwnRect().Size();
    const Engine::Sprite picture = CropToScreen(*dust.picture, screenSize);
    mask->Restore(&picture);
    mask->SetRevealThreshold(dust.progressToFinish);
    // The radius is a fraction of the window's height: a sponge 200 high in a window 1000 high
    // gives 0.95 * 200 / 2 / 1000 = 0.095.
    mask->SetBrushRadius(spongeScaleFactor * sponge->Rectangle()->OwnRect().height / 2 / screenSize.y);
    mask->Wipe({0.5f, 0.5f}); // the sponge starts in the middle
    sponge->SetActive(true);
    sponge->SetLocalPosition({});
    hint->SetActive(dust.isFirstTime);
    finger->Hide();
    if (dust.isFirstTime) ShowTutorialHand();
    shine->SetActive(false);
    skipButton->Object().SetActive(true);
}

/// Returns false while the player presses the skip button.
bool CleaningWindow::IsSpongeHeld() const {
    return App().input.IsHeld() && skipButton->GetState() != Engine::Control::State::Pressed;
}

/// Animates the sponge: it sways slowly while it rests, and quickly while it wipes.
void CleaningWindow::SwaySponge(float delta) {
    const bool isHeld = IsSpongeHeld();
    // Plays on each change, both when the sponge is pressed down and when it is let go.
    if (std::exchange(isWiping, isHeld) != isHeld) App().haptics.Play(Engine::Haptic::Medium);
    // Adding up the phase keeps the swing continuous when the speed changes; multiplying the total
    // time by the speed would make the sponge jump.
    swayPhase += delta * (isWiping ? 20.0f : 2.5f);
    const float swing = std::sin(swayPhase);
    sponge->SetLocalEuler({0, 0, swing * (isWiping ? 9.0f : 3.0f)});
    sponge->SetLocalScale(Base::Vector3::One * (isWiping ? 1.0f : 1 + 0.03f * swing));
}

void CleaningWindow::ShowTutorialHand() {
    const Base::Vector2 size = Object().Rectangle()->OwnRect().Size();
    // Turns a height counted from the bottom as a fraction into an offset from the middle: 0.75 in
    // a window 1000 high gives 250. The hand then moves from 220 to 280 while it crosses 76% of
    // the width.
    const float height = (mask->ThickestHeight() - 0.5f) * size.y, reach = size.x * 0.38f;
    finger->Show(TutorialHandAnimationType::Move, {-reach, height - 30}, {reach, height + 30});
}

/// Lets the sponge follow the finger, and return to the middle when the finger is lifted.
void CleaningWindow::Update() {
    const float delta = App().clock.Delta();
    if (sponge->IsActive()) SwaySponge(delta);
    idleTime += delta;
    // `idleTime` keeps growing while the hand is visible, so the check for an active finger is
    // what prevents a restart in every frame.
    if (idleTime >= hintAfter && onCleaned && !mask->IsRevealed() && !finger->Object().IsActive()) ShowTutorialHand();
    const auto* canvas = Object().Get<Engine::Canvas>();
    const auto touched = Object().Rectangle()->ScreenToLocal(App().input.PointerPosition(), canvas->GetCamera());
    const Base::Vector2 target = IsSpongeHeld() ? touched.value_or(Base::Vector2()) : Base::Vector2();
    const Base::Vector3 position = sponge->LocalPosition();
    // Covers a part of the remaining way in each frame, about 37% at 60 frames per second. The
    // limit of 1 keeps the sponge from overshooting in frames longer than 1/22 of a second.
    sponge->SetLocalPosition(position +
                             (Base::Vector3(target.x, target.y, position.z) - position) * std::min(delta * 22, 1.0f));
    // Comes after the move, so that the trace ends under the sponge rather than under the finger.
    // The second argument is true in the first frame of a rub.
    if (isRubbed && sponge->IsActive()) mask->RubTo(sponge->Position(), !wasRubbed);
    wasRubbed = std::exchange(isRubbed, false);
}

void CleaningWindow::Shine(std::function<void()> done) { StartRoutine(PlayShine(std::move(done))); }

Engine::Routine CleaningWindow::PlayShine(std::function<void()> done) {
    shine->SetActive(true);
    Ui().SoundManager().Play("UiSuccess");
    Engine::PopIn(*shine, 0.4f).TieTo(*shine);
    // The effect stays visible for this time; `done` follows only after the window has been told
    // to hide.
    co_await Engine::Seconds(1.6);
    Ui().HideActiveFrame(*this);
    done();
}

} // namespace Dodi
