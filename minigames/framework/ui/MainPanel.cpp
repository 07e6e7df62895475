/*
 * Turns clicks, touches and settings into events on `OnEvent`, and decides which parts of the
 * panel are visible. Created() connects the buttons, groups and touch listeners and hides the
 * parts; Init() adds the services, without which PlaySound() stays silent. Presets are rows of
 * flags that end in SetShown() calls. Update() moves the progress bar and the tutorial fade
 * towards their targets, while LateUpdate() holds back the sound of the apply button and a new
 * icon of the back button until their moment has come.
 */
#include "minigames/framework/ui/MainPanel.h"

#include "app/settings/SettingsManager.h"
#include "base/Curve.h"
#include "base/Interpolation.h"
#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/scene/PartOf.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "minigames/framework/ExternalServices.h"
#include "minigames/framework/MinigameTexts.h"
#include "minigames/framework/ui/AnnouncersScreen.h"
#include "minigames/framework/ui/CommonButton.h"
#include "minigames/framework/ui/CompleteResultScreen.h"
#include "minigames/framework/ui/RepeatAction.h"
#include "minigames/framework/ui/RoundProgressBar.h"
#include "minigames/framework/ui/UIAnnouncer.h"
#include "minigames/framework/ui/UISettingsPlate.h"
#include "minigames/framework/ui/UITutorialWidget.h"
#include "widgets/Vibrations.h"

#include <algorithm>

namespace QuonMinigames {

using Type = MainPanelEvent::TypeOfEvent;

namespace {

// The flags are read by position in ApplyShowHideComponents(), so a new part needs its place in
// both, and in each row of the table.
struct PresetRow {
    MainPanel::Preset preset;
    bool shown[7]; // close, apply, back, skip, group 1, group 2, bar
};
void MakeTapticFeedback() { Dodi::MakeVibro("UIButton"); }

/// Whether the button repeats its action while it is held. Clicks on it are ignored.
bool IsRepeating(const Engine::Button& button) { return button.Object().Get<RepeatActionButton>(); }

using enum MainPanel::Preset;
// Rows are found by their `preset`, so their order is free. A preset without a row is logged and
// changes nothing. Close differs from CloseNoSkip in that it also shows the skip button.
constexpr PresetRow Presets[] = {
    {HideAll, {false, false, false, false, false, false, false}},
    {Apply, {false, true, false, false, false, false, false}},
    {CloseBackApply, {true, true, true, false, false, false, false}},
    {CloseContent1, {true, false, false, false, true, false, false}},
    {CloseApplyContent1, {true, true, false, false, true, false, false}},
    {CloseBackApplyContent1, {true, true, true, false, true, false, false}},
    {CloseContent2, {true, false, false, false, false, true, false}},
    {CloseApplyContent2, {true, true, false, false, false, true, false}},
    {CloseBackApplyContent2, {true, true, true, false, false, true, false}},
    {CloseProgressBar, {true, false, false, false, false, false, true}},
    {Close, {true, false, false, true, false, false, false}},
    {CloseNoSkip, {true, false, false, false, false, false, false}},
    {ProgressBarAndSkip, {true, false, false, true, false, false, true}},
};

} // namespace

void MainPanel::Created() {
    ShowProgress(0);
    ConnectButton(*buttonApply, Type::ButtonApply_Click, "minigames/Done");
    ConnectButton(*buttonSkip, Type::ButtonSkip_Click, "minigames/Done");
    ConnectButton(*buttonClose, Type::ButtonClose_Click, "minigames/Done");
    ConnectButton(*buttonBack, Type::ButtonRevert_Click, "minigames/Undo");
    for (ButtonGroup* group : {buttonGroup1.Get(), buttonGroup2.Get()})
        connections += group->Clicked.Subscribe([this, group](int index) {
            if (!IsRepeating(group->Button(std::size_t(index)))) PressGroup(*group, index);
        });
    // The trail starts only with automatic touch responses, though moves and lifts are passed to
    // it in either case. Listeners are told last, so `lastTouch` is already up to date when they
    // ask for a touch response.
    connections += backgroundListener->OnTouch.Subscribe([this](const MainPanelEvent& event) {
        if (event.EventType == Type::TouchDown) OnTouchDown(event);
        if (event.EventType == Type::TouchDown && TouchResponseActivity == ActivityType::Auto)
            trail->OnPointerDown(event.TouchPoint);
        if (event.EventType == Type::TouchMove) trail->OnPointerMove(event.TouchPoint);
        if (event.EventType == Type::TouchUp) trail->OnPointerUp();
        OnEvent.Raise(event);
    });
    // A touch on the dark layer is reported as TutorialFadeTouchDown, not as TouchDown, so
    // listeners can tell it from a touch on the craft. Moves and lifts on it are dropped.
    connections += tutorialFadeListener->OnTouch.Subscribe([this](const MainPanelEvent& event) {
        if (event.EventType != Type::TouchDown) return;
        OnTouchDown(event);
        OnEvent.Raise({.EventType = Type::TutorialFadeTouchDown, .TouchPoint = event.TouchPoint});
    });
    // Just a note for PresentApply(), which plays the sound later if something covers the panel
    // now.
    connections += buttonApply->OnShown.Subscribe([this] { isApplyNew = true; });
    touchCircle->Object().SetActive(false);
    tutorialFade->SetAlpha(0);
    tutorialFade->Object().SetActive(false);
    ApplyPreset(HideAll);
    hint->Hide();
    target->Hide();
    targetMark->Hide();
    Fade(0);
}

// Keeps a pointer to the services, so they have to live as long as the panel uses them. Without
// settings, the plate is neither filled nor shown here.
void MainPanel::Init(const ExternalServices& newServices) {
    services = &newServices;
    Dodi::SettingsManager* settings = services->Settings;
    if (!settings) return;
    using Name = UISettingsPlate::ButtonName;
    const auto isOn = [settings](Name name) {
        return name == Name::Music   ? settings->IsMusicActive()
               : name == Name::Sound ? settings->IsSoundActive()
                                     : settings->IsHapticActive();
    };
    // isOn() reads the settings anew at each call: the first time it gives the old value, which is
    // reversed, and for the choice of the sound it gives the new one. So switching music from off
    // to on plays "minigames/On".
    settingsPlate->Init(isOn, [this, settings, isOn](Name name) {
        if (name == Name::Music) settings->SetMusicActive(!isOn(name));
        if (name == Name::Sound) settings->SetSoundActive(!isOn(name));
        if (name == Name::Taptic) settings->SetHapticActive(!isOn(name));
        if (name == Name::Music || name == Name::Sound) PlaySound(isOn(name) ? "minigames/On" : "minigames/Off");
        if (name == Name::Settings) PlaySound("minigames/Settings");
        if (name == Name::Quit) PlaySound("minigames/Exit");
        // Quitting from the plate raises the same event as the close button.
        if (name == Name::Quit) OnEvent.Raise({.EventType = Type::ButtonClose_Click});
        if (name != Name::Settings) MakeTapticFeedback();
    });
    ShowSettings(true);
}

void MainPanel::ShowSettings(bool value) { settingsPlate->SetShown(value); }

bool MainPanel::IsCoveredByHost() const { return services && services->IsCovered(); }

void MainPanel::PlaySound(const char* sound) const {
    if (services) services->Play(sound);
}

// The handler keeps references to the part and its button, so both must exist as long as the
// connection does.
void MainPanel::ConnectButton(HidingPart& part, Type type, const char* sound) {
    auto& button = Engine::PartOf<Engine::Button>(part.Object());
    connections += button.Clicked.Subscribe([this, &part, &button, type, sound] {
        if (!IsRepeating(button)) Press(part, type, sound);
    });
}

void MainPanel::Press(const HidingPart& part, Type type, const char* sound) {
    if (!part.IsShown()) return; // the part is disappearing
    PlaySound(sound);
    OnEvent.Raise({.EventType = type});
    MakeTapticFeedback();
}

// Takes the same way as a click on the back button, so it does nothing while that button is hidden
// or disappearing.
void MainPanel::OnPressBackButtonAction() { Press(*buttonBack, Type::ButtonRevert_Click, "minigames/Undo"); }

void MainPanel::PressGroup(const ButtonGroup& group, int index) {
    if (!group.CanBePressed()) return; // a held button goes on while the row disappears
    PlaySound("minigames/Select");
    OnEvent.Raise({.EventType = Type::ButtonGroup_Click, .ButtonIndex = index, .ItemId = group.IdOf(index)});
    MakeTapticFeedback();
}

void MainPanel::ApplyPreset(Preset preset) {
    const auto* row = std::ranges::find(Presets, preset, &PresetRow::preset);
    if (row == std::end(Presets)) return Engine::Log::Error("Error: unexpected Main Panel Preset!");
    // The target has no flag in the table. HideAll takes it away, while the other presets leave it
    // as it is.
    if (preset == HideAll) target->Hide();
    ApplyShowHideComponents(row->shown);
}

void MainPanel::ApplyPreset(bool close, bool apply, bool back, bool skip, bool group1, bool group2, bool bar) {
    const bool shown[] = {close, apply, back, skip, group1, group2, bar};
    ApplyShowHideComponents(shown);
}

void MainPanel::ApplyShowHideComponents(std::span<const bool> flags) {
    // The flags are read by fixed numbers below, so a shorter span would be read past its end.
    if (flags.size() != std::size(Presets[0].shown)) return Engine::Log::Error("Main Panel components count Error!");
    buttonClose->SetShown(flags[0]);
    buttonApply->SetShown(flags[1]);
    buttonBack->SetShown(flags[2]);
    ShowSkip(flags[3]);
    ShowGroup(1, flags[4]);
    ShowGroup(2, flags[5]);
    progressBar->SetShown(flags[6]);
}

// From here on these parts ignore SetShown(), so the preset at the end can't change them any more;
// it still hides the target.
void MainPanel::HideForGood() {
    for (const auto* part : {&buttonClose, &buttonApply, &buttonBack, &buttonSkip, &progressBar})
        (*part)->HideForGood();
    for (const int group : {1, 2}) Group(group).Object().Get<HidingPart>()->HideForGood();
    ApplyPreset(HideAll);
}

// Only loads the picture. ChangeBackIcon() puts it on the button, at the earliest in the next
// LateUpdate().
void MainPanel::SetBackIcon(const std::string& sprite) {
    backIcon = Engine::App().content.Load<Engine::Sprite>(sprite);
}

/// Lets the apply button appear, with its sound, as soon as no cover hides the panel.
void MainPanel::PresentApply() {
    if (!isApplyNew) return;
    // Stays set while the shown button is covered. If the button has been hidden meanwhile, the
    // flag is dropped and no sound follows.
    isApplyNew = buttonApply->IsShown() && (IsCovered() || IsCoveredByHost());
    if (isApplyNew) return buttonApply->Replay(); // keeps it at the beginning of its animation
    if (buttonApply->IsShown()) PlaySound("minigames/Ready");
}

/// Changes the icon of the back button, but not while the button is disappearing: the icon is for the next step.
void MainPanel::ChangeBackIcon() {
    const bool isLeaving = !buttonBack->IsShown() && buttonBack->IsOnScreen();
    if (!backIcon || isLeaving) return;
    // Taking the icon out of `backIcon` means that it is set once and not in each frame.
    Engine::PartOf<Engine::Image>(buttonBack->Object(), "Icon").SetSprite(std::exchange(backIcon, nullptr));
}

void MainPanel::LateUpdate() {
    PresentApply();
    ChangeBackIcon();
}

// The original x is remembered at the first move, since later the position may already be 0. If it
// was -80, an anchor of 0.5 places the button at 0, and an anchor of 1 brings back -80.
void MainPanel::PlaceSkip(float anchorX) {
    auto& rect = *buttonSkip->Object().Rectangle();
    if (rect.AnchorMin().x == anchorX) return;
    if (!defaultSkipX) defaultSkipX = rect.AnchoredPosition().x;
    const float y = rect.AnchoredPosition().y;
    rect.SetAnchors({anchorX, rect.AnchorMin().y});
    rect.SetAnchoredPosition({anchorX == 1 ? *defaultSkipX : 0, y});
}

// Switches off the whole object instead of hiding the part, so IsShown() keeps its value.
void MainPanel::Forbid(HidingPart& part) { part.Object().SetActive(false); }

void MainPanel::ForbidSettings() { settingsPlate->Object().SetActive(false); }

void MainPanel::SetProgressBarToCenter() {
    auto& rect = *progressBar->Object().Rectangle();
    rect.SetAnchoredPosition({0, rect.AnchoredPosition().y});
}

// Control, CommonButton and RepeatActionButton each have a pressed or running state of their own,
// so each kind is ended separately, and the background listener lets go of its touch as well. The
// pointer event is an empty one, as no finger was really lifted.
void MainPanel::UnpressAllButtons() {
    for (auto* control : Object().GetAllBelow<Engine::Control>()) {
        Engine::PointerEvent event;
        if (control->GetState() == Engine::Control::State::Pressed) control->OnPointerUp(event);
    }
    for (CommonButton* button : Object().GetAllBelow<CommonButton>()) button->UnpressForced();
    for (RepeatActionButton* button : Object().GetAllBelow<RepeatActionButton>()) button->Stop();
    backgroundListener->Release();
}

// The order matters: SetPulsating() refuses to begin on a hidden part. For the same reason,
// `pulsating` has no effect if `value` is false.
void MainPanel::ShowApply(bool value, bool pulsating) {
    buttonApply->SetShown(value);
    buttonApply->SetPulsating(pulsating);
}

void MainPanel::ShowGroup(int number, bool value) {
    HidingPart& part = *Group(number).Object().Get<HidingPart>();
    // Asked before SetShown(), which changes the answer. Showing a row that is already there
    // doesn't let its buttons pop up again.
    if (value && !part.IsShown()) Group(number).PlayAppearance();
    part.SetShown(value);
}

// While the bar is shown this sets just the target, and Update() moves the bar there.
void MainPanel::SetProgress(float value) {
    targetProgress = Base::Clamp01(value);
    if (!progressBar->IsShown()) ShowProgress(targetProgress); // the bar starts there when it appears
}

// Afterwards progress and target are equal, so Update() has nothing left to animate.
void MainPanel::SetProgressImmediately(float value) {
    SetProgress(value);
    ShowProgress(targetProgress);
}

// Fill and label follow the same value: with widths from 40 to 240, a value of 0.25 gives a width
// of 90 and "25%".
void MainPanel::ShowProgress(float value) {
    progress = value;
    progressFill->Object().Rectangle()->SetWidth(Base::Mix(minWidth, maxWidth, Base::Clamp01(value)));
    progressLabel->SetText(std::to_string(Base::Round(value * 100)) + "%");
}

void MainPanel::Update() {
    const auto* brightHidingPart = brightPart ? brightPart->Get<HidingPart>() : nullptr;
    // If the part that was left bright gets hidden by other means, such as a preset, the darkness
    // ends with it.
    if (brightHidingPart && !brightHidingPart->IsShown()) SetTutorialFade(nullptr);
    UpdateTutorialFade();
    constexpr float tolerance = 0.002f;
    if (progress == targetProgress) return;
    // Each frame covers a share of the way that is left: with a speed of 5 and frames of 0.02
    // seconds, a bar going from 0 to 1 is at 0.1, then at 0.19. The steps keep shrinking, so close
    // to the target the exact value is set, which also ends the animation.
    const float next = Base::Mix(progress, targetProgress, Base::Clamp01(Engine::App().clock.Delta() * animationSpeed));
    const bool hasArrived =
        !progressBar->IsShown() || std::abs(targetProgress - next) < tolerance; // a hidden bar jumps
    ShowProgress(hasArrived ? targetProgress : next);
}

// An empty term hides the hint but leaves its text, so the words stay readable while the hint
// disappears.
void MainPanel::ShowHint(const std::string& term) {
    hint->SetShown(!term.empty());
    if (!term.empty()) hintText->SetText(TextOf(term));
}

// Gives null for an empty or unknown name and for an object without a UITutorialWidget. Callers
// then do nothing, so a wrong name goes unnoticed.
UITutorialWidget* MainPanel::FindWidget(const std::string& name) const {
    const Engine::SceneObject* object = name.empty() ? nullptr : Object().FindDescendant(name);
    return object ? object->Get<UITutorialWidget>() : nullptr;
}

void MainPanel::ShowTutorialWidget(const std::string& name, const std::string& term, bool needFade) {
    UITutorialWidget* widget = FindWidget(name);
    if (!widget) return;
    widget->Show(term);
    if (needFade) {
        // Climbs to the child of the panel that contains the widget, because SetTutorialFade()
        // changes the order of siblings and has to move the whole branch.
        Engine::SceneObject* part = &widget->Object();
        while (part->Parent() && part->Parent() != &Object()) part = part->Parent();
        SetTutorialFade(part);
        // The end of the last fade has switched this off, so it is switched on again for each new
        // one.
        tutorialFade->Object().GetOrAdd<Engine::CanvasGroup>().takesTouches = true;
    }
    PlaySound("minigames/Hint");
}

void MainPanel::HideTutorialWidget(const std::string& name, bool immediately) {
    UITutorialWidget* widget = FindWidget(name);
    if (!widget) return;
    widget->Hide(immediately);
    // Ends the fade even if it was begun for another widget.
    SetTutorialFade(nullptr);
}

bool MainPanel::IsTutorialWidgetShown(const std::string& name) const {
    const UITutorialWidget* widget = FindWidget(name);
    return widget && widget->IsShown();
}

void MainPanel::PlaceTutorialWidget(const std::string& name, Base::Vector2 screenPoint) {
    const UITutorialWidget* widget = FindWidget(name);
    if (!widget) return;
    Engine::SceneObject& object = widget->Object();
    // The screen point serves directly as world x and y; the depth stays.
    object.SetPosition({screenPoint.x, screenPoint.y, object.Position().z});
}

void MainPanel::LeadTutorialWidget(const std::string& name, Base::Vector2 screenFrom, Base::Vector2 screenTo) {
    if (UITutorialWidget* widget = FindWidget(name)) widget->Lead(screenFrom, screenTo);
}

// Keeps one part bright by giving it the place of the dark layer among the siblings; null ends the
// fade. The same part again is ignored, as otherwise its changed index would be stored as the
// original one.
void MainPanel::SetTutorialFade(Engine::SceneObject* part) {
    if (part == brightPart.Get()) return;
    // The last part goes back first, because moving it can shift the index that is stored for the
    // new one.
    if (brightPart) brightPart->SetSiblingIndex(brightPartIndex);
    brightPart = part;
    if (part) {
        brightPartIndex = part->SiblingIndex();
        part->SetSiblingIndex(tutorialFade->Object().SiblingIndex());
        tutorialFade->Object().SetActive(true);
    } else if (auto* group = tutorialFade->Object().Get<Engine::CanvasGroup>()) {
        group->takesTouches = false; // touches pass while it fades out
    }
}

void MainPanel::UpdateTutorialFade() {
    constexpr float darkAlpha = 0.7f, speed = 0.25f, minVisibleAlpha = 0.2f;
    if (!tutorialFade->Object().IsActive()) return;
    const float fraction = Base::SmoothingFactor(speed, Engine::App().clock.Delta());
    tutorialFade->SetAlpha(Base::Mix(tutorialFade->Alpha(), brightPart ? darkAlpha : 0, fraction));
    // On the way out the layer is switched off at 0.2 already, which spares the long tail of the
    // smoothing. Without the check for `brightPart`, a fade that is just beginning at 0 would be
    // switched off at once.
    if (!brightPart && tutorialFade->Alpha() <= minVisibleAlpha) tutorialFade->Object().SetActive(false);
}

void MainPanel::OnTouchDown(const MainPanelEvent& event) {
    // Stored even without an automatic response, so that one can be asked for later without a
    // point.
    lastTouch = event.TouchPoint;
    if (TouchResponseActivity == ActivityType::Auto) ShowTouchResponseAtTouchPoint();
}

// Makes a short-lived copy of `touchCircle` for each entry in `circles`. Without a point it uses
// that of the last touch; a given point replaces it for later calls, too.
void MainPanel::ShowTouchResponseAtTouchPoint(std::optional<Base::Vector2> screenPoint) {
    lastTouch = screenPoint.value_or(lastTouch);
    for (const TouchCircle& circle : circles) {
        // The longer of the two curves decides: 0.6 seconds at a speed of 2 take 0.3.
        const float seconds = std::max(circleSize.Duration(), circleAlpha.Duration()) / circle.speed;
        auto& circleImage = Engine::Copy(*touchCircle, touchCircle->Object().Parent());
        Engine::SceneObject& object = circleImage.Object();
        object.SetPosition({lastTouch.x, lastTouch.y, object.Position().z});
        // Keeps the copy invisible until its delay is over.
        object.SetLocalScale(Base::Vector3::Zero);
        object.SetActive(true);
        // Copies `circle`, since the animation goes on after the loop has ended.
        const auto apply = [this, circle](Engine::Image& image, float time) {
            image.Object().SetLocalScale(Base::Vector3::One * circleSize.At(time * circle.speed));
            image.SetAlpha(circle.alphaScale * circleAlpha.At(time * circle.speed));
        };
        // Goes from 0 to `seconds` within `seconds`, and linearly, so the animated value is the
        // age of the circle, as the curves need it.
        Engine::Animate(
            circleImage, [](const Engine::Image&) { return 0.0f; }, apply, seconds, seconds)
            .SetDelay(circle.delay)
            .SetEase(Engine::Ease::Linear);
        // Counts from now, while the animation starts later, so the delay has to be added.
        object.DestroyAfter(circle.delay + seconds);
    }
}

// An empty text hides the target; its old text stays for the time it takes to disappear.
void MainPanel::ShowTarget(const std::string& text) {
    target->SetShown(!text.empty());
    if (text.empty()) return;
    targetText->SetText(text);
    targetMark->HideAtOnce(); // it was for the last target
}

void MainPanel::MarkTarget(bool isReached) {
    // Asked before the mark is shown, so repeated calls with a reached target play the sound once.
    if (isReached && !targetMark->IsShown()) PlaySound("minigames/Target");
    targetMark->SetShown(isReached);
}

// With `WaitsForTap` the callback waits for the click on the button. Otherwise it is called before
// this returns, while the praise may still be playing, and must not be empty.
void MainPanel::PlayComplete(std::function<void()> continuePressed) {
    if (Praises || WaitsForTap) PlaySound("minigames/WellDone");
    if (WaitsForTap) {
        backgroundListener->Object().SetActive(graduate->leavesWork); // if false, only the button to go on is left
        return graduate->Play(std::move(continuePressed));
    }
    if (Praises) completeResult->Play({});
    continuePressed();
}

void MainPanel::ShowAnnouncer(std::function<void()> onFinish) {
    PlaySound("minigames/WellDone");
    announcer->Show(std::move(onFinish));
}

void MainPanel::HideAnnouncer() { announcer->Hide(); }

// Reverses both ways through PlayComplete(), so the caller needn't know which one was taken. A
// callback that still waits for its click is dropped.
void MainPanel::HideComplete() {
    backgroundListener->Object().SetActive(true);
    completeResult->Hide();
    graduate->Hide();
}

void MainPanel::Describe(Base::Fields& f) {
    FIELDS(f, buttonClose, buttonApply, buttonBack, buttonSkip, progressBar, buttonGroup1, buttonGroup2, progressFill,
           minWidth, maxWidth, progressLabel, fadeImage, animationSpeed, tutorialFade, touchCircle, trail,
           backgroundListener, tutorialFadeListener, TouchResponseActivity, circles, circleSize, circleAlpha,
           settingsPlate, roundProgressBar, announcersScreen, announcer);
    f("target", target)("targetMark", targetMark)("targetText", targetText);
    f("hint", hint)("hintText", hintText);
    f("completeResult", completeResult, {.child = "MiniGameCompleteResultScreen"});
    f("graduate", graduate, {.child = "TapToContinueScreen"});
}

} // namespace QuonMinigames
