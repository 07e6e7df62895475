#pragma once

#include "engine/text/Text.h"
#include "minigames/framework/ui/ButtonGroup.h"
#include "minigames/framework/ui/FadeImage.h"
#include "minigames/framework/ui/HidingPart.h"
#include "minigames/framework/ui/Trail.h"
#include "minigames/framework/ui/UIBackgroundListener.h"

#include <span>

namespace QuonMinigames {

class AnnouncersScreen;
class CompleteResultScreen;
struct ExternalServices;
class RoundProgressBar;
class UIAnnouncer;
class UISettingsPlate;
class UITutorialWidget;

/// User interface of all craft minigames: buttons, rows of objects to choose from, a progress bar, a cover that fades
/// in and out, praise. Raises an event for everything that the player does on it.
class MainPanel final : public Engine::Component {
public:
    /// Combinations of visible parts. "Content1" and "Content2" are the rows.
    enum class Preset : std::uint8_t {
        None = 0,
        HideAll = 1,
        Apply = 2,
        CloseBackApply = 10,
        CloseContent1 = 20,
        CloseApplyContent1 = 21,
        CloseBackApplyContent1 = 22,
        CloseContent2 = 30,
        CloseApplyContent2 = 31,
        CloseBackApplyContent2 = 32,
        CloseProgressBar = 50,
        Close = 60,
        CloseNoSkip = 61,
        ProgressBarAndSkip = 70,
    };

    /// Raised for everything that the player does on the panel.
    Base::Signal<const MainPanelEvent&> OnEvent;

    void Init(const ExternalServices& newServices);
    void ApplyPreset(Preset preset);
    /// Shows the parts whose flag is true, and hides the others.
    void ApplyPreset(bool close, bool apply, bool back, bool skip, bool group1, bool group2, bool bar);
    /// Like ApplyPreset(), with its seven flags in the same order.
    void ApplyShowHideComponents(std::span<const bool> flags);
    /// Hides all buttons and rows because the player is leaving. They can't be shown again.
    void HideForGood();
    /// Ends all touches: on buttons, and on the table.
    void UnpressAllButtons();
    /// Does what a click on the back button does, with its sound and vibration.
    void OnPressBackButtonAction();
    void OnPressGroupButtons1Action(int index) { PressGroup(*buttonGroup1, index); }
    void OnPressGroupButtons2Action(int index) { PressGroup(*buttonGroup2, index); }

    void ShowApply(bool value, bool pulsating = false);
    void ShowBack(bool value) { buttonBack->SetShown(value); }
    /// Chooses the icon of the back button: for one step back, or for the loss of all work in a step.
    void ChooseBackIcon(bool beginsAnew) { SetBackIcon(beginsAnew ? "minigames/Anew" : "minigames/Undo"); }
    void SetBackIcon(const std::string& sprite);
    void ShowSkip(bool value) { buttonSkip->SetShown(value); }
    /// Shows the settings button, behind which the player can also leave the craft. Presets don't change it.
    void ShowSettings(bool value);
    void SetSkipButtonToCenter() { PlaceSkip(0.5f); }
    void SetSkipButtonTiRight() { PlaceSkip(1); }
    /// 1 is the lower row, 2 the upper one.
    ButtonGroup& Group(int number) const { return number == 2 ? *buttonGroup2 : *buttonGroup1; }
    void ShowGroup(int number, bool value);
    /// From 0 to 1. The bar follows gradually.
    void SetProgress(float value);
    /// From 0 to 1. The bar changes at once.
    void SetProgressImmediately(float value);
    /// Shows a text that says what to do; `term` is its key. Empty = none.
    void ShowHint(const std::string& term);

    /// Shows the tutorial widget whose object has this name, if there is one, with the text of a key. `needFade`
    /// darkens everything except the part of the panel to which the widget belongs. What is dark can't be used.
    void ShowTutorialWidget(const std::string& name, const std::string& term, bool needFade = false);
    void HideTutorialWidget(const std::string& name, bool immediately = false);
    bool IsTutorialWidgetShown(const std::string& name) const;
    /// Moves the widget to a point of the screen.
    void PlaceTutorialWidget(const std::string& name, Base::Vector2 screenPoint);
    /// Lets the widget's hand move from one point of the screen to another, or tap if both are the same.
    void LeadTutorialWidget(const std::string& name, Base::Vector2 screenFrom, Base::Vector2 screenTo);

    /// How touches are answered: circles spread from the point, and stars follow the finger. With `Auto` this happens
    /// at each touch, with `Manual` when a step asks for it.
    enum class ActivityType : std::uint8_t { Auto = 1, Manual = 2 };
    friend ENUM_NAMES(ActivityType, Auto, Manual);
    ActivityType TouchResponseActivity = ActivityType::Manual;
    /// Shows the circles at a point, or else at the last touch.
    void ShowTouchResponseAtTouchPoint(std::optional<Base::Vector2> screenPoint = {});
    Trail& FingerTrail() const { return *trail; }
    /// Shows what the player has to reach, until the preset `HideAll`. Empty = nothing.
    void ShowTarget(const std::string& text);
    void MarkTarget(bool isReached);

    /// Changes the alpha of the panel's cover over time in seconds, then calls `onFinished`.
    void Fade(const Base::Curve& curve, std::function<void()> onFinished) {
        fadeImage->MakeFade(curve, std::move(onFinished));
    }
    void Fade(float value) { fadeImage->SetValue(value); }
    /// Whether the panel's own cover is visible.
    bool IsCovered() const { return fadeImage->IsImageEnabled(); }
    /// Whether the cover between two states of the game still hides the craft.
    bool IsCoveredByHost() const;
    /// Shows the end of the craft. Calls `continuePressed` at once, or with WaitsForTap when the player has tapped.
    void PlayComplete(std::function<void()> continuePressed);
    /// Hides the end of the craft, because the player goes back to work.
    void HideComplete();
    /// Shows a word of praise in the middle of a craft, then calls `onFinish`.
    void ShowAnnouncer(std::function<void()> onFinish);
    void HideAnnouncer();
    /// How a craft ends. WaitsForTap: the player looks at the work until they tap. Otherwise there is praise, or
    /// without Praises only a moment to look at the work.
    bool Praises = true, WaitsForTap = false;

    /// Removes a part that this run doesn't need. Presets can't show it.
    static void Forbid(HidingPart& part);
    void ForbidSettings();
    /// For runs without the skip button, which is beside the progress bar.
    void SetProgressBarToCenter();

    Engine::Ref<HidingPart> buttonClose, buttonApply, buttonBack, buttonSkip, progressBar;
    /// Screens for the end of a craft: `completeResult` is praise, `graduate` waits until the player has seen enough.
    Engine::Ref<CompleteResultScreen> completeResult, graduate;
    /// For crafts that need them. Presets don't change them.
    Engine::Ref<RoundProgressBar> roundProgressBar;
    Engine::Ref<AnnouncersScreen> announcersScreen;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;
    void LateUpdate() override;

private:
    /// Circle that answers a touch: its delay in seconds, and factors for its alpha and its speed.
    struct TouchCircle {
        float delay = 0, alphaScale = 1, speed = 1;
        void Describe(Base::Fields& f) { FIELDS(f, delay, alphaScale, speed); }
    };
    void OnTouchDown(const MainPanelEvent& event);
    void ShowProgress(float value);
    void PlaceSkip(float anchorX);
    void PresentApply();
    void ChangeBackIcon();
    void SetTutorialFade(Engine::SceneObject* brightPart);
    void UpdateTutorialFade();
    void ConnectButton(HidingPart& part, MainPanelEvent::TypeOfEvent type, const char* sound);
    void Press(const HidingPart& part, MainPanelEvent::TypeOfEvent type, const char* sound);
    void PressGroup(const ButtonGroup& group, int index);
    void PlaySound(const char* sound) const;
    UITutorialWidget* FindWidget(const std::string& name) const;

    Engine::Ref<ButtonGroup> buttonGroup1, buttonGroup2;
    Engine::Ref<Engine::Image> progressFill, tutorialFade, touchCircle;
    Engine::Ref<FadeImageCurved> fadeImage;
    Engine::Ref<Engine::Text> progressLabel;
    Engine::Ref<Trail> trail;
    std::shared_ptr<Engine::Sprite> backIcon; // next icon of the back button
    bool isApplyNew = false;                  // the player hasn't seen yet how the apply button appears
    float progress = 0, targetProgress = 0;
    float minWidth = 40, maxWidth = 540; // of the bar, at 0 and 100 percent
    float animationSpeed = 8;            // of the bar: fraction of the remaining distance per second
    Base::Vector2 lastTouch;
    std::vector<TouchCircle> circles{{0, 0.8f}, {0.12f, 0.45f}};
    Base::Curve circleSize = Base::Curve({{0, 0, 0, 4}, {0.5f, 1, 0, 0}});
    Base::Curve circleAlpha = Base::Curve::Linear({0, 1}, {0.5f, 0});
    std::optional<float> defaultSkipX; // x of the skip button when it is at the right edge
    /// Part that is in front of the tutorial's fade, and the index that it had before.
    Engine::Ref<Engine::SceneObject> brightPart;
    std::size_t brightPartIndex = 0;
    /// The second one receives touches on what the tutorial has darkened.
    Engine::Ref<UIBackgroundListener> backgroundListener, tutorialFadeListener;
    Engine::Ref<HidingPart> hint;
    Engine::Ref<Engine::Text> hintText, targetText;
    Engine::Ref<HidingPart> target, targetMark;
    Engine::Ref<UISettingsPlate> settingsPlate;
    Engine::Ref<UIAnnouncer> announcer;

    const ExternalServices* services = nullptr;
};
ENUM_NAMES(MainPanel::Preset, None, HideAll, Apply, CloseBackApply, CloseContent1, CloseApplyContent1,
           CloseBackApplyContent1, CloseContent2, CloseApplyContent2, CloseBackApplyContent2, CloseProgressBar, Close,
           CloseNoSkip, ProgressBarAndSkip);

} // namespace QuonMinigames
