#include "ui/frames/UiManager.h"

#include "app/configs/Shipped.h"
#include "engine/app/AllowDroppedCompletions.h"
#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/FitWhole.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Ui.h"
#include "engine/window/Screen.h"
#include "sdk/log/CustomDebug.h"
#include "ui/widgets/Buttons.h"

#include <algorithm>
#include <array>

namespace Dodi {

using Engine::App;
using Engine::SceneObject;

namespace {

constexpr const char* SwitchOffLocker = "UiManager.ForceDisable";
constexpr float FadeSpeed = 5.5f;  // per second
constexpr int BlockerOrder = 1000; // above the parts of windows that have an order of their own

/// Frames that a part of the game adds, in "UiConfigExtension/". The UiConfig takes precedence.
class UiConfigExtension final : public Engine::Config {
public:
    std::vector<UiData> framesContainer;
    void Describe(Base::Fields& f) override { f("frames", framesContainer); }
};

std::shared_ptr<const UiConfig> LoadUiConfig() {
    Engine::Content& content = App().content;
    content.configs.Add<UiConfig>().Add<UiConfigExtension>();
    const auto shipped = LoadRecord<UiConfig>("Records/UiConfig");
    const auto config = shipped ? std::make_shared<UiConfig>(*shipped) : std::make_shared<UiConfig>();
    for (const auto& extension : content.LoadAll<UiConfigExtension>("UiConfigExtension"))
        std::ranges::copy(extension->framesContainer, std::back_inserter(config->framesContainer));
    return config;
}

UiManager* instance = nullptr;

SceneObject& AddLayer(SceneObject& parent, const char* name) {
    SceneObject& layer = parent.AddChild(name);
    layer.Add<Engine::RectTransform>().Stretch();
    return layer;
}

// All layers except ScreenEffects.
using Layers = std::array<const FrameLayer*, 5>;

/// Returns the layers in the order in which they can handle the back button, the topmost first.
Layers FromTop(const UiManager& ui) {
    return {ui.Tutorials.get(), ui.Popups.get(), ui.Windows.get(), ui.Screens.get(), ui.Tabs.get()};
}

/// Returns the layers in the order in which they are searched for a name, because several may have it.
Layers ByName(const UiManager& ui) {
    return {ui.Screens.get(), ui.Windows.get(), ui.Tutorials.get(), ui.Popups.get(), ui.Tabs.get()};
}

/// Returns all layers except ScreenEffects and the tabs.
std::array<FrameManager*, 4> QueuedLayers(const UiManager& ui) {
    return {ui.Screens.get(), ui.Windows.get(), ui.Tutorials.get(), ui.Popups.get()};
}

} // namespace

UiData UiConfig::GetFrameData(const std::string& frameType) const {
    const auto found = std::ranges::find(framesContainer, frameType, &UiData::key);
    return found == framesContainer.end() ? UiData{frameType, "Frames/" + frameType} : *found;
}

std::string UiConfig::GetButtonSound(ButtonSoundTypes type) const {
    const auto sound = buttonSounds.find(type);
    return sound == buttonSounds.end() ? "" : sound->second;
}

UiManager* UiManager::Instance() { return instance; }
UiManager::~UiManager() {
    if (instance == this) instance = nullptr;
    const Engine::AllowDroppedCompletions nobodyWaits; // for frames that are still being loaded
    Tabs.reset();
    for (auto* layer : {&ScreenEffects, &Tutorials, &Popups, &Windows, &Screens}) layer->reset();
}

UiManager& UiManager::Create(Engine::Camera* gameplayCamera, IUISoundManager& sounds) {
    Engine::Canvas& canvas = Engine::AddCanvas("Ui");
    auto& ui = canvas.Object().Add<UiManager>();
    ui.sounds = &sounds;
    ui.GameplayCamera = gameplayCamera;
    ui.Config = LoadUiConfig();
    ui.Build();
    instance = &ui;
    return ui;
}

void UiManager::FitToScreen(Engine::Canvas& canvas) { Engine::FitWhole(canvas, {1125, 2150}); }

void UiManager::Build() {
    SceneObject& root = Object();
    FitToScreen(*root.Get<Engine::Canvas>());
    screenChanges = App().screen.Changed.Subscribe([this] { FitToScreen(*Object().Get<Engine::Canvas>()); });
    auto& tabList = Engine::AddList(root, "Tabs", {}, 0, Engine::Axis::Horizontal);
    tabList.Object().Get<Engine::RectTransform>()->Stretch();
    tabList.SetEnabled(false);                                     // the TabManager moves it
    tabList.Object().Get<Engine::Graphic>()->takesTouches = false; // touches beside the widgets reach the room
    tabList.Content()->Object().Get<Engine::RowLayout>()->SetControl(true, true);
    const auto addManager = [&](const char* name) {
        return std::make_unique<FrameManager>(*this, AddLayer(root, name));
    };
    Screens = addManager("Screens");
    Windows = addManager("Windows");
    Popups = addManager("Popups");
    Tutorials = addManager("Tutorials");
    ScreenEffects = addManager("ScreenEffects");
    SceneObject& blocker = AddLayer(root, "Blocker");
    auto& blockerImage = blocker.Add<Engine::Image>();
    blockerImage.SetColor({0, 0, 0, 0});
    blockerImage.takesTouches = true;
    blocker.Add<Engine::HitTester>();
    blocker.Get<Engine::Canvas>()->SetOwnOrder(BlockerOrder);

    UiInput = std::make_unique<InputManager>(blocker);
    backButton = UiInput->OnBackButtonPressed.Subscribe([this] { HandleBackButton(); });
    connections += App().ui.Pressed.Subscribe([this](const Engine::Control& control) {
        if (const std::string sound = ButtonPlaySound::SoundOf(control); !sound.empty()) sounds->Play(sound);
    });
    Tabs = std::make_unique<TabManager>(*this, tabList);
}

void UiManager::Update() {
    UiInput->Update();
    Tabs->Update();
    Fade();
}

// --- frames of all layers

BaseFrame* UiManager::GetFrame(std::string_view frameType) const {
    for (const FrameLayer* layer : ByName(*this))
        if (BaseFrame* frame = layer->Find(frameType)) return frame;
    return nullptr;
}

BaseFrame* UiManager::FindActiveFrame(std::string_view frameType) const {
    for (const FrameLayer* layer : ByName(*this))
        if (BaseFrame* frame = layer->Served(); frame && frame->Type() == frameType) return frame;
    return nullptr;
}

void UiManager::HideActiveFrame(const BaseFrame& frame) {
    for (FrameManager* layer : QueuedLayers(*this))
        if (layer->Served() == &frame) return layer->Hide();
    if (Tabs->Served() == &frame) return Tabs->HideAllTabs();
    CustomDebug::LogWarningFormat("{0} is not active", frame.Type());
}

void UiManager::HideAllFrames() {
    constexpr int MaxPasses = 5; // callbacks of closed frames may show others
    for (int pass = 0; pass < MaxPasses; ++pass)
        for (FrameManager* layer : QueuedLayers(*this)) layer->HideAll();
    Tabs->HideAllTabs();
}

void UiManager::HandleBackButton() {
    for (const FrameLayer* layer : FromTop(*this))
        if (BaseFrame* frame = layer->Served())
            if (const auto close = frame->OnCloseRequestedByBackButton()) {
                backHandledInFrame = App().clock.FrameNumber();
                return close();
            }
    OnBackButtonPressed.Raise();
}

bool UiManager::HandlesBackButton() const {
    return backHandledInFrame == App().clock.FrameNumber() || IsCovered() || UiInput->IsLockAllInput();
}

// --- switching the UI off and on

void UiManager::SwitchUi(bool isOn, bool isAtOnce) {
    if (!UiSwitchLockers.empty() || isShown == isOn) return;
    isShown = isOn;
    if (isOn)
        UiInput->RemoveLocker(SwitchOffLocker);
    else
        UiInput->Lock(SwitchOffLocker, InputManager::LockLevel::LockSwipes);
    if (!isAtOnce) return;
    Object().Get<Engine::CanvasGroup>()->SetAlpha(isOn ? 1 : 0);
    Fade(); // what is invisible must not take touches
}

/// The UI can be used from the end of its fade in to the end of its fade out.
void UiManager::Fade() {
    auto& group = *Object().Get<Engine::CanvasGroup>();
    const float target = isShown ? 1 : 0, step = std::min(App().clock.Delta() * FadeSpeed, 1.0f);
    if (isShown) group.SetInteractable(true); // otherwise all buttons would look disabled until the end of the fade
    if (group.Alpha() != target)
        return group.SetAlpha(std::clamp(group.Alpha() + (isShown ? step : -step), 0.0f, 1.0f));
    group.SetInteractable(isShown);
    group.takesTouches = isShown;
}

bool UiManager::TryToLockChannel(int channelId) {
    double& lockedUntil = channels[channelId];
    const double now = App().clock.SteadyNow();
    if (now < lockedUntil) return false;
    lockedUntil = now + Config->delayBeforGroupUnlock;
    return true;
}

} // namespace Dodi
