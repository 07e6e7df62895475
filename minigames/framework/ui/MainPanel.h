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

/// What lies over every craft minigame: buttons, rows of things to choose from, a bar for the progress, a cover that
/// fades in and out, a word of praise. It tells the game what the player does on it, and shows what the game asks for.
class MainPanel final : public Engine::Component {
public:
    /// Which parts are seen.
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

    /// Everything that the player does.
    Base::Signal<const MainPanelEvent&> OnEvent;

    void Init(const ExternalServices& newServices);
    void ApplyPreset(Preset preset);
    /// Any other combination of them.
    void ApplyPreset(bool close, bool apply, bool back, bool skip, bool group1, bool group2, bool bar);
    /// The same, in that order.
    void ApplyShowHideComponents(std::span<const bool> flags);
    /// The player leaves: none of them comes again, whoever asks for it.
    void HideForGood();
    /// Whatever is held, a button or the table, is let go.
    void UnpressAllButtons();
    /// As if the button was clicked: heard, felt and told.
    void OnPressBackButtonAction();
    void OnPressGroupButtons1Action(int index) { PressGroup(*buttonGroup1, index); }
    void OnPressGroupButtons2Action(int index) { PressGroup(*buttonGroup2, index); }

    void ShowApply(bool value, bool pulsating = false);
    void ShowBack(bool value) { buttonBack->SetShown(value); }
    /// What the button that leads back looks like: it takes one step back, or all the work is begun anew.
    void SetBackLook(bool beginsAnew) { SetBackIcon(beginsAnew ? "minigames/Anew" : "minigames/Undo"); }
    void SetBackIcon(const std::string& sprite);
    void ShowSkip(bool value) { buttonSkip->SetShown(value); }
    /// The player's switches, and his way out: whatever else is seen, they are there until the finale.
    void ShowSettings(bool value);
    void SetSkipButtonToCenter() { PlaceSkip(0.5f); }
    void SetSkipButtonTiRight() { PlaceSkip(1); }
    /// 1 is the lower row, 2 the upper one.
    ButtonGroup& Group(int number) const { return number == 2 ? *buttonGroup2 : *buttonGroup1; }
    void ShowGroup(int number, bool value);
    /// From 0 to 1. The bar follows.
    void SetProgress(float value);
    /// It is there at once, and follows from there.
    void SetProgressImmediately(float value);
    /// What there is to do now; empty for nothing.
    void ShowHint(const std::string& term);

    /// By the name of its object; there may be none. With `needFade` everything but the part that it belongs to gets
    /// darker, and rests.
    void ShowTutorialWidget(const std::string& name, const std::string& term, bool needFade = false);
    void HideTutorialWidget(const std::string& name, bool immediately = false);
    bool IsTutorialWidgetShown(const std::string& name) const;
    /// Lets it point at something on the screen.
    void PlaceTutorialWidget(const std::string& name, Base::Vector2 screenPoint);
    /// Lets its hand go from one point of the screen to another, or tap one.
    void LeadTutorialWidget(const std::string& name, Base::Vector2 screenFrom, Base::Vector2 screenTo);

    /// Circles run out from a point that was touched, and stars follow the finger: when a step asks for them, or
    /// `Auto`, at each touch.
    enum class ActivityType : std::uint8_t { Auto = 1, Manual = 2 };
    friend ENUM_NAMES(ActivityType, Auto, Manual);
    ActivityType TouchResponseActivity = ActivityType::Manual;
    /// Without a point, where the player touched last.
    void ShowTouchResponseAtTouchPoint(std::optional<Base::Vector2> screenPoint = {});
    Trail& FingerTrail() const { return *trail; }
    /// What is to be reached while playing, until `HideAll`; empty for nothing.
    void ShowTarget(const std::string& text);
    void MarkTarget(bool isReached);

    /// Covers the whole screen as the curve says, then calls.
    void Fade(const Base::Curve& curve, std::function<void()> onFinished) {
        fadeImage->MakeFade(curve, std::move(onFinished));
    }
    void Fade(float value) { fadeImage->SetValue(value); }
    bool IsCovered() const { return fadeImage->IsImageEnabled(); }
    /// The cover that leads to the craft still lies over it.
    bool IsHidden() const;
    /// Praise. It calls at once, unless the player has to say that he has seen enough.
    void PlayComplete(std::function<void()> continuePressed);
    /// He goes back to work on it.
    void HideComplete();
    /// A word in between, after which the craft goes on. For crafts that want one.
    void ShowAnnouncer(std::function<void()> onFinish);
    void HideAnnouncer();
    /// With neither he only looks at his work for a moment.
    bool Praises = true, WaitsForTap = false;

    /// Parts that this run does without stay away, whatever the presets say.
    static void Forbid(HidingPart& part);
    void ForbidSettings();
    /// There is nothing beside it.
    void SetProgressBarToCenter();

    Engine::Ref<HidingPart> buttonClose, buttonApply, buttonBack, buttonSkip, progressBar;
    /// What ends a craft: praise, or the question whether the player has seen enough.
    Engine::Ref<CompleteResultScreen> completeResult, graduate;
    /// For crafts that want them. Presets leave them alone.
    Engine::Ref<RoundProgressBar> roundProgressBar;
    Engine::Ref<AnnouncersScreen> announcersScreen;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;
    void LateUpdate() override;

private:
    /// One circle of an answer to a touch: when it comes, how strong it is and how fast it grows.
    struct TouchCircle {
        float delay = 0, alphaScale = 1, speed = 1;
        void Describe(Base::Fields& f) { FIELDS(f, delay, alphaScale, speed); }
    };
    void Touched(const MainPanelEvent& event);
    void ShowProgress(float value);
    void PlaceSkip(float share);
    void SetTutorialFade(Engine::SceneObject* brightPart);
    void UpdateTutorialFade();
    void Click(HidingPart& part, MainPanelEvent::TypeOfEvent type, const char* sound);
    void Press(const HidingPart& part, MainPanelEvent::TypeOfEvent type, const char* sound);
    void PressGroup(const ButtonGroup& group, int index);
    void PlaySound(const char* sound) const;
    UITutorialWidget* FindWidget(const std::string& name) const;

    Engine::Ref<ButtonGroup> buttonGroup1, buttonGroup2;
    Engine::Ref<Engine::Image> progressFill, tutorialFade, touchCircle;
    Engine::Ref<FadeImageCurved> fadeImage;
    Engine::Ref<Engine::Text> progressLabel;
    Engine::Ref<Trail> trail;
    std::shared_ptr<Engine::Sprite> backIcon; // that the button gets when it may change
    float progress = 0, targetProgress = 0;
    float minWidth = 40, maxWidth = 540; // of the bar, when nothing is done and when all is
    float animationSpeed = 8;            // of the bar: the share of its way in a second
    Base::Vector2 lastTouch;
    std::vector<TouchCircle> circles{{0, 0.8f}, {0.12f, 0.45f}};
    Base::Curve circleSize = Base::Curve({{0, 0, 0, 4}, {0.5f, 1, 0, 0}});
    Base::Curve circleAlpha = Base::Curve::Linear({0, 1}, {0.5f, 0});
    std::optional<float> fromRight; // where the skip button usually is
    /// In front of the tutorial's fade now, and where it belongs.
    Engine::Ref<Engine::SceneObject> brightPart;
    std::size_t placeOfBrightPart = 0;
    /// The second one hears touches of what the tutorial has darkened.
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
