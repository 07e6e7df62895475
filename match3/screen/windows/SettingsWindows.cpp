/*
 * Two settings windows, a background that fades in over the board, and a tooltip. Setup() hands a
 * settings window its states and callbacks, while Created() connects its buttons, which then act
 * on whatever Setup() stored last. In the vertical panel the slide sequence also serves as a lock:
 * while it exists, clicks on the buttons are dropped, and the window closes at the end of the
 * slide out. The other settings window opens and closes at once and needs no such lock.
 */
#include "engine/app/Application.h"
#include "engine/content/ComponentClasses.h"
#include "engine/scene/SceneObject.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "match3/screen/windows/RegisterWindows.h"
#include "match3/screen/windows/SettingsItemView.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "match3/screen/windows/UIWindowSorter.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/screen/windows/WindowFactories.h"
#include "match3/session/BrixMetaGame.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

namespace {

using Engine::Button;
using Engine::Ref;
using Engine::SceneObject;
using Engine::Text;

// Switch that shows one of two objects. Set() changes the look without a report, so Setup() can
// apply the initial states silently; Toggle() also passes the new state to the callback.
struct Switch {
    Ref<Button> button;
    Ref<SceneObject> on, off;
    bool isOn = false;
    IVerticalSettingsWindowControl::Toggled toggled;

    void Set(bool value) {
        isOn = value;
        on->SetActive(isOn);
        off->SetActive(!isOn);
    }
    void Toggle() {
        Set(!isOn);
        CallIfSet(toggled, isOn);
    }
    void Describe(Base::Fields& f) { FIELDS(f, button, on, off); }
};

/// Settings of a level: switches for music, sound and vibration, and a button that leaves the level.
class VerticalSettingsPanel final : public UIWindowControlBase, public IVerticalSettingsWindowControl {
public:
    void Setup(bool soundEnabled, bool musicEnabled, bool isVibrationAvailable, bool vibrationEnabled,
               WindowCallback onQuitAction, Toggled onMusicToggled, Toggled onSoundToggled,
               Toggled onVibrationToggled) override {
        onQuit = std::move(onQuitAction);
        music.Set(musicEnabled);
        sound.Set(soundEnabled);
        vibration.Set(vibrationEnabled);
        // Must come before the loop below, which gives no place to inactive buttons.
        vibration.button->Object().SetActive(isVibrationAvailable);
        music.toggled = std::move(onMusicToggled);
        sound.toggled = std::move(onSoundToggled);
        vibration.toggled = std::move(onVibrationToggled);
        float y = 95; // units from the bottom
        // Stacks the buttons upwards: quit at 95, vibration at 271, sound at 447, music at 623.
        // Without vibration, sound and music move down to 271 and 447, leaving no gap.
        for (const auto& button : {quitButton, vibration.button, sound.button, music.button}) {
            if (!button->Object().IsActive()) continue;
            button->Object().Rectangle()->SetAnchoredPosition({0, y});
            y += 176;
        }
        Hide();
    }
    /// The rows slide in from the right, one after the other. Hide() moves them out again, the last one first.
    void Show() override {
        UIWindowControlBase::Show();
        Object().GetOrAdd<UIWindowSorter>().SetOrder(UIWindowSorter::AboveAllPieces);
        // Quitting switches the dimming off, so each opening has to switch it on again.
        dim->Object().SetActive(true);
        CopyOpenerToFront();
        isOpen = true;
        Slide(true);
    }
    void Hide() override {
        isOpen = false;
        // Nothing is on the screen to slide out, as can happen when Setup() calls this, so the
        // window closes without an animation.
        if (CurrentState() != UIWindowState::Visible) return Close();
        // Windows that open now lie in front.
        Object().Get<UIWindowSorter>()->SetOrder(UIWindowOrderCollection::GetOrder(Name));
        // Appended after the rows and the fading, so the window stays alive until both have
        // finished.
        Slide(false).Append([this] { Close(); });
    }
    bool IsOpened() const override { return isOpen; }
    void HandleBackButton() override {
        // At rest the base class decides. While the rows come in, the back button turns them
        // round; while they go out, it has no effect, since the window is closing already.
        if (!slide.Exists())
            UIWindowControlBase::HandleBackButton();
        else if (isOpen)
            Hide();
    }

    void Describe(Base::Fields& f) override {
        f("touchCatcher", closeButton);
        FIELDS(f, settingsButton, quitButton, music, sound, vibration, panel);
        f("dim", dim, {.child = "touchCatcher"});
    }

protected:
    void Created() override {
        for (Switch* item : {&music, &sound, &vibration})
            connections += item->button->Clicked.Subscribe([this, item] {
                // The captured pointer refers to a member of this panel, so the panel must not be
                // moved or copied once its buttons are connected.
                if (!slide.Exists()) item->Toggle();
            });
        // The copy of the opener closes the settings through its own Button, as it gets no
        // callback from Init().
        for (const auto& closing : {closeButton, Ref(settingsButton->Object().Get<Button>())})
            connections += closing->Clicked.Subscribe([this] {
                if (!slide.Exists()) Hide();
            });
        connections += quitButton->Clicked.Subscribe([this] {
            if (slide.Exists()) return;
            // Comes before the callback, so that the sorting order is already lowered and
            // IsOpened() is false when the callback opens another window.
            Hide();
            dim->Object().SetActive(false); // the next window has its own dimming
            CallIfSet(onQuit);
        });
    }

private:
    /// Puts a copy of the button that has opened the settings in front of the dimming. It closes the settings.
    void CopyOpenerToFront() const {
        // Stays hidden if no opener is found under the parent, since there would be nothing to
        // cover.
        settingsButton->Object().SetActive(false);
        const auto* opener = Object().Parent()->GetBelow<SettingsItemView>();
        if (!opener) return;
        settingsButton->Object().SetActive(true);
        settingsButton->Cover(*opener);
    }

    /// Moves the rows in or out. All buttons ignore touches while the rows move.
    Engine::Sequence Slide(bool isIn) {
        constexpr float stepDuration = 0.174f, rowDelay = 0.087f, overshoot = 25; // seconds; overshoot in units
        // Drops a slide in progress together with a Close() that Hide() has appended to it. The
        // rows go on from where they are.
        slide.Kill();
        slide = Engine::NewSequence();
        slide.TieTo(Object());
        std::vector<Engine::RectTransform*> rows; // hidden ones, too, which keeps the timing
        for (const auto& button : {vibration.button, sound.button, music.button, quitButton})
            rows.push_back(button->Object().Rectangle());
        // Also the mark by which a slide out recognises rows that have not started to come in.
        const float outside = 2 * panel->Rectangle()->OwnRect().width;
        if (!isIn) {
            // Such a row would otherwise first move to -overshoot, and so cross the panel just to
            // leave it again.
            std::erase_if(rows, [&](auto* row) { return row->AnchoredPosition().x >= outside; }); // not visible yet
            std::ranges::reverse(rows);
        }
        float time = isIn ? rowDelay : 0;
        for (Engine::RectTransform* row : rows) {
            // Only x changes; y keeps the place in the stack that Setup() gave the row.
            if (isIn) row->SetAnchoredPosition({outside, row->AnchoredPosition().y});
            const auto move = [row](float x, Engine::Ease ease) {
                return Engine::MoveAnchoredTo(*row, Engine::Axis::Horizontal, x, stepDuration).SetEase(ease);
            };
            // Each row passes its resting place by 25 units to the left before it settles at 0 or
            // leaves to the right. A step lasts two row delays, so the next row sets off when this
            // one is halfway through its first step.
            slide.Insert(time, move(-overshoot, isIn ? Engine::Ease::InSine : Engine::Ease::InCirc));
            slide.Insert(time + stepDuration,
                         move(isIn ? 0 : outside, isIn ? Engine::Ease::OutCirc : Engine::Ease::OutSine));
            time += rowDelay;
        }
        // When all four rows leave, time is 0.348 here, so the fading runs from 0.522 to 0.696
        // seconds, while the last row is gone at 0.609.
        slide.Insert(isIn ? 0 : time + stepDuration,
                     Engine::FadeTo(*dim, isIn ? 0.7f : 0, stepDuration)); // fades out last
        return slide;
    }

    Ref<SceneObject> panel;
    Ref<Engine::Image> dim;
    bool isOpen = false; // false as soon as they begin to close
    // Shared by both directions; Slide() replaces it, and its existence blocks the buttons.
    Engine::Sequence slide;
    Ref<Button> quitButton;
    Ref<SettingsItemView> settingsButton;
    Switch music, sound, vibration;
    WindowCallback onQuit;
};

/// Settings without vibration, which bring their own button.
class SettingsPanel final : public UIWindowControlBase, public ISettingsWindowControl {
public:
    void Setup(bool soundEnabled, bool musicEnabled, WindowCallback onQuitAction, Toggled onMusicToggled,
               Toggled onSoundToggled, WindowCallback onOpenClicked) override {
        sound.Set(soundEnabled);
        music.Set(musicEnabled);
        onQuit = std::move(onQuitAction);
        music.toggled = std::move(onMusicToggled);
        sound.toggled = std::move(onSoundToggled);
        onOpen = std::move(onOpenClicked);
        // Begins closed, with just the button that opens the settings visible.
        SetOpened(false);
    }
    // The active state of the content is the only record of being open, so SetOpened() has to be
    // the one place that changes it.
    bool IsOpened() const override { return content->IsActive(); }

    void Describe(Base::Fields& f) override {
        FIELDS(f, openButton, closeButton, quitButton, music, sound, content, clickBlock);
    }

protected:
    void Created() override {
        for (Switch* item : {&music, &sound})
            connections += item->button->Clicked.Subscribe([item] { item->Toggle(); });
        for (const auto& closing : {closeButton, clickBlock})
            connections += closing->Clicked.Subscribe([this] { SetOpened(false); });
        connections += openButton->Clicked.Subscribe([this] {
            SetOpened(true);
            CallIfSet(onOpen);
        });
        connections += quitButton->Clicked.Subscribe([this] {
            // Closed first, so the callback finds IsOpened() false.
            SetOpened(false);
            CallIfSet(onQuit);
        });
    }

private:
    // The opening button and the settings exclude each other: one is active exactly when the other
    // is not.
    void SetOpened(bool isOpened) const {
        for (auto* part : {content.Get(), &clickBlock->Object(), &closeButton->Object()}) part->SetActive(isOpened);
        openButton->Object().SetActive(!isOpened);
    }

    Ref<SceneObject> content;
    Ref<Button> openButton, quitButton, clickBlock; // clickBlock: over the whole screen, behind the settings
    Switch music, sound;
    WindowCallback onQuit, onOpen;
};

/// Fades in the background of the level over the board.
class BoardHideWindow final : public UIWindowControlBase, public IBoardHideWindowControl {
public:
    void Init(IBrixMetaGame& metaGame, ILocalizationSource& localization) override {
        UIWindowControlBase::Init(metaGame, localization);
        // Without a background for the level, the image keeps the sprite it has.
        if (auto background = metaGame.GetCurrentLevelBackground()) image->SetSprite(std::move(background));
    }
    void Show() override {
        time = 0;
        // Transparent before the window appears, or it could show the alpha of an earlier run
        // until the first Update().
        image->SetAlpha(0);
        UIWindowControlBase::Show();
    }

    void Describe(Base::Fields& f) override { FIELDS(f, image, duration); }

protected:
    void Update() override {
        // Time stops at the duration, which keeps alpha at 1 from then on. With 0.5 seconds, alpha
        // is 0.5 after 0.25; a duration of 0 gives 1 at once.
        time = std::min(time + Engine::App().clock.SmoothDelta(), duration);
        image->SetAlpha(duration > 0 ? time / duration : 1);
    }

private:
    Ref<Engine::Image> image;
    float duration = 0.5f, time = 0; // seconds
};

/// Tooltip with an arrow that points to what it explains.
class UiCommonTooltip final : public UIWindowControlBase, public ITooltipWindowControl {
public:
    Engine::RectTransform* GetContainer() const override { return Object().Rectangle()->ParentRectangle(); }

    void Setup(Base::Vector2 screenPosition, const std::string& text) override {
        message->SetText(text);
        // Needed before the placement below, because the new text changes the height and the width
        // limits x.
        SetWidth(width);
        const Engine::Canvas* canvas = Object().GetAbove<Engine::Canvas>();
        const auto point = GetContainer()->ScreenToLocal(screenPosition, canvas ? canvas->GetCamera() : nullptr);
        // If the point cannot be converted, the tooltip has its new text and size but stays where
        // it was.
        if (!point) return;
        // The whole tooltip stays on the screen; only the arrow is exactly at the point.
        const Base::Rect bounds = GetContainer()->OwnRect();
        // Half the width plus a gap of 10 to the edge. Width 300 makes the tooltip 380 wide, so
        // this is 200; in bounds from -540 to 540 a point at 500 puts the tooltip at 340 and the
        // arrow 160 to the right of its middle.
        const float halfWidth = Object().Rectangle()->Width() / 2 + 10;
        // If the container is too narrow for both limits, the left one wins, because the maximum
        // is taken last.
        const float x = std::max(bounds.x + halfWidth, std::min(point->x, bounds.Max().x - halfWidth));
        Object().Rectangle()->SetAnchoredPosition({x, point->y});
        for (auto& arrow : {upArrow, bottomArrow})
            arrow->Rectangle()->SetAnchoredPosition({point->x - x, arrow->Rectangle()->AnchoredPosition().y});
    }

    /// Width of the text, without its margins.
    void SetWidth(float newWidth) {
        width = newWidth;
        // The height follows from the text wrapped at this width, so call this again after the
        // text changes. The added 80 units are the margins of both sides together.
        const float height = message->PreferredSize(width).y;
        Object().Rectangle()->SetSize({width + 80, height + 80});
    }

    /// `direction`: from what is explained to the tooltip. Decides which arrow is visible.
    void SetDirection(Base::Vector2 direction) {
        // The longer axis decides. The default (-1, 0) means a tooltip to the left of its subject
        // and shows the right arrow; with equal lengths, as in (1, 1), no arrow is visible.
        const float x = std::abs(direction.x), y = std::abs(direction.y);
        leftArrow->SetActive(y < x && direction.x > 0);
        rightArrow->SetActive(y < x && direction.x < 0);
        bottomArrow->SetActive(x < y && direction.y > 0);
        upArrow->SetActive(x < y && direction.y < 0);
    }

    void Describe(Base::Fields& f) override {
        FIELDS(f, message, leftArrow, rightArrow, upArrow, bottomArrow, direction, width);
    }

protected:
    void Created() override { SetDirection(direction); }

private:
    Ref<Text> message;
    Ref<SceneObject> leftArrow, rightArrow, upArrow, bottomArrow;
    Base::Vector2 direction{-1, 0};
    float width = 300;
};

} // namespace

// Has to stand in this file, as the classes are in an unnamed namespace and cannot be named
// elsewhere.
void AddSettingsWindows(Engine::ComponentClasses& classes) {
    classes.Add<VerticalSettingsPanel, SettingsPanel, BoardHideWindow, UiCommonTooltip>();
}

} // namespace Puzzle::Match3
