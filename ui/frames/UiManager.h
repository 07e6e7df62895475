#pragma once

#include "engine/content/Config.h"
#include "engine/ui/CanvasGroup.h"
#include "ui/frames/FrameManager.h"
#include "ui/frames/InputManager.h"
#include "ui/frames/TabManager.h"

#include <set>

namespace Dodi {

/// Plays the sounds of the UI by their names.
class IUISoundManager {
public:
    virtual ~IUISoundManager() = default;
    virtual void Play(const std::string& name) = 0;
};

/// Where a frame is found, and how it is put away.
struct UiData {
    std::string key, address;
    DisableTypes disableType = DisableTypes::GameObject;
    void Describe(Base::Fields& f) { FIELDS(f, key, address, disableType); }
};

enum class ButtonSoundTypes : std::int32_t {
    None = 0,
    Default = 1,
    Close = 2,
    Purchase = 3,
    CoinBuy = 4,
    Custom = 100
};
ENUM_NAMES(ButtonSoundTypes, None, Default, Close, Purchase, CoinBuy, Custom);

/// The frames that differ from all others, which are templates "Frames/<name>" and rest while they are hidden.
class UiConfig final : public Engine::Config {
public:
    std::vector<UiData> framesContainer;
    std::string popupSoundName;
    std::map<ButtonSoundTypes, std::string> buttonSounds;
    double delayBeforGroupUnlock = 0.3; // seconds in which a second tap doesn't count

    UiData GetFrameData(const std::string& frameType) const;
    /// Empty when such buttons are silent.
    std::string GetButtonSound(ButtonSoundTypes type) const;
    void Describe(Base::Fields& f) override {
        f("frames", framesContainer)("popupSound", popupSoundName);
        FIELDS(f, buttonSounds, delayBeforGroupUnlock);
    }
};

/// Everything that lies over the game, in six layers.
class UiManager final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Canvas, Engine::HitTester, Engine::CanvasGroup>;

    static UiManager& Create(Engine::Camera* gameplayCamera, IUISoundManager& sounds);
    /// Null before the start.
    static UiManager* Instance();
    ~UiManager() override;

    std::unique_ptr<InputManager> UiInput;
    std::unique_ptr<FrameManager> Screens, Windows, Popups, Tutorials, ScreenEffects;
    std::unique_ptr<TabManager> Tabs;
    Engine::Ref<Engine::Camera> GameplayCamera;
    std::shared_ptr<const UiConfig> Config;

    /// No frame has answered it.
    Base::Signal<> OnBackButtonPressed;
    /// The back button is none of the game's business below: a window is open, or was until it answered just now.
    bool AnswersBackButton() const;

    IUISoundManager& SoundManager() const { return *sounds; }

    /// A loaded frame, whatever its layer; null when there is none. Effects are not looked for.
    BaseFrame* GetFrame(std::string_view frameType) const;
    template <class Frame>
    Frame* GetFrame(std::string_view frameType) const {
        return dynamic_cast<Frame*>(GetFrame(frameType));
    }
    /// The same, when it is shown.
    BaseFrame* FindActiveFrame(std::string_view frameType) const;
    template <class Frame>
    Frame* FindActiveFrame(std::string_view frameType) const {
        return dynamic_cast<Frame*>(FindActiveFrame(frameType));
    }
    void HideActiveFrame(const BaseFrame& frame);
    /// If it is shown.
    void HideActiveFrame(std::string_view frameType) {
        if (const BaseFrame* frame = FindActiveFrame(frameType)) HideActiveFrame(*frame);
    }
    void HideAllFrames();
    /// Something lies over the screens and asks for an answer: a window, a popup or a tutorial.
    bool IsCovered() const { return Windows->Served() || Popups->Served() || Tutorials->Served(); }

    /// Fades everything out or in, unless somebody in `UiSwitchLockers` is against it.
    void DisableUi() { Switch(false, false); }
    void EnableUi() { Switch(true, false); }
    void ForceDisableUI() { Switch(false, true); }
    bool IsShown() const { return isShown; }
    std::set<std::string> UiSwitchLockers;

    /// Windows are as wide as a phone, and higher than a tablet would be then. There all is smaller, with room beside
    /// it.
    static void FitToScreen(Engine::Canvas& canvas);

    /// False when the same was done a moment ago: so that two quick taps count as one.
    bool TryToLockChannel(int channelId = 0);

protected:
    void Update() override;

private:
    void Build();
    void Switch(bool isOn, bool isAtOnce);
    void Fade();
    void AnswerBackButton();

    IUISoundManager* sounds = nullptr;
    std::map<int, double> channels; // until when they are locked
    bool isShown = true;
    std::int64_t backAnsweredIn = -1; // a frame by its number
    Base::Connection backButton, screenChanges;
};

} // namespace Dodi
