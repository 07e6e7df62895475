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

/// Where a frame is found, and how it is hidden.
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

/// Frames with settings of their own. All others are templates "Frames/<name>", and inactive while they are hidden.
class UiConfig final : public Engine::Config {
public:
    std::vector<UiData> framesContainer;
    std::string popupSoundName;
    std::map<ButtonSoundTypes, std::string> buttonSounds;
    double delayBeforGroupUnlock = 0.3; // seconds in which a second tap is ignored

    UiData GetFrameData(const std::string& frameType) const;
    /// Returns an empty text if such buttons are silent.
    std::string GetButtonSound(ButtonSoundTypes type) const;
    void Describe(Base::Fields& f) override {
        f("frames", framesContainer)("popupSound", popupSoundName);
        FIELDS(f, buttonSounds, delayBeforGroupUnlock);
    }
};

/// The whole UI above the game, in six layers.
class UiManager final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Canvas, Engine::HitTester, Engine::CanvasGroup>;

    static UiManager& Create(Engine::Camera* gameplayCamera, IUISoundManager& sounds);
    /// Returns null if Create() has not been called.
    static UiManager* Instance();
    ~UiManager() override;

    std::unique_ptr<InputManager> UiInput;
    std::unique_ptr<FrameManager> Screens, Windows, Popups, Tutorials, ScreenEffects;
    std::unique_ptr<TabManager> Tabs;
    std::set<const FrameManager*> LoadingLayers; // keep the input locked until their frames are shown
    Engine::Ref<Engine::Camera> GameplayCamera;
    std::shared_ptr<const UiConfig> Config;

    /// Raised if no frame has handled the back button.
    Base::Signal<> OnBackButtonPressed;
    /// Returns true if the UI handles the back button, or ignores it because all input is locked. It handles the button
    /// while a window, popup or tutorial is open, and in the frame in which it has closed one.
    bool HandlesBackButton() const;

    IUISoundManager& SoundManager() const { return *sounds; }

    /// Returns a loaded frame of any layer except ScreenEffects, or null.
    BaseFrame* GetFrame(std::string_view frameType) const;
    template <class Frame>
    Frame* GetFrame(std::string_view frameType) const {
        return dynamic_cast<Frame*>(GetFrame(frameType));
    }
    /// Like GetFrame(), but only for frames that are shown.
    BaseFrame* FindActiveFrame(std::string_view frameType) const;
    template <class Frame>
    Frame* FindActiveFrame(std::string_view frameType) const {
        return dynamic_cast<Frame*>(FindActiveFrame(frameType));
    }
    void HideActiveFrame(const BaseFrame& frame);
    /// Hides the frame if it is shown.
    void HideActiveFrame(std::string_view frameType) {
        if (const BaseFrame* frame = FindActiveFrame(frameType)) HideActiveFrame(*frame);
    }
    /// Hides the frames of all layers except ScreenEffects, and removes those that wait.
    void HideAllFrames();
    /// Returns true if a window, a popup or a tutorial covers the screens.
    bool IsCovered() const { return Windows->Served() || Popups->Served() || Tutorials->Served(); }

    /// Fade the whole UI out or in; ForceDisableUI() hides it at once. Nothing happens while `UiSwitchLockers` has any
    /// names.
    void DisableUi() { SwitchUi(false, false); }
    void EnableUi() { SwitchUi(true, false); }
    void ForceDisableUI() { SwitchUi(false, true); }
    bool IsShown() const { return isShown; }
    std::set<std::string> UiSwitchLockers;

    /// Scales a canvas so that windows are as wide as a phone. On a tablet, which is less high, everything is smaller,
    /// with room at the sides.
    static void FitToScreen(Engine::Canvas& canvas);

    /// Returns false if it was called for the same channel a moment ago, so that two quick taps count as one.
    bool TryToLockChannel(int channelId = 0);

protected:
    void Update() override;

private:
    void Build();
    void SwitchUi(bool isOn, bool isAtOnce);
    void Fade();
    void HandleBackButton();

    IUISoundManager* sounds = nullptr;
    std::map<int, double> channels; // the times until which they are locked
    bool isShown = true;
    std::int64_t backHandledInFrame = -1; // number of the frame in which the back button was handled
    Base::Connection backButton, screenChanges;
};

} // namespace Dodi
