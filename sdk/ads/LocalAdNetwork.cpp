/*
 * Plays the part of an ad network with placeholders drawn by the game itself. Load() answers after
 * a delay. Show() puts up a banner or opens a full-screen ad, whose Play() routine counts down
 * each frame until Close() removes the screen and reports the result. Banners have their own
 * callbacks, keys and screen, so one can stay while a full-screen ad opens and closes.
 */
#include "sdk/ads/LocalAdNetwork.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/input/Input.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/window/Screen.h"
#include "sdk/device/TopScreen.h"
#include "sdk/time/Scheduler.h"

#include <algorithm>
#include <cmath>

namespace Modules::General {

using Base::Vector2;
using Engine::App;
using Engine::SceneObject;

namespace {

constexpr Base::Color BackgroundColor{0.11f, 0.13f, 0.25f}, PlateColor{1, 1, 1, 0.16f};
constexpr int BelowMessagesOfDevice = -1;
constexpr float PhonePixel = 3; // canvas units per pixel of a phone with a width of 375

/// Adds a canvas with the size of a phone in its current orientation.
SceneObject& AddAdScreen(const char* name) {
    SceneObject& screen = AddTopScreen(name, BelowMessagesOfDevice);
    if (App().screen.GetOrientation() == Engine::Orientation::Landscape)
        screen.Get<Engine::Canvas>()->SetReferenceSize({2436, 1125}, 0);
    return screen;
}

SceneObject& AddPlate(SceneObject& parent, const char* name, Vector2 anchor, Vector2 position, Vector2 size) {
    auto& plate = Engine::AddChild<Engine::Image>(parent, name, size);
    plate.Rectangle().Place(anchor, position, size);
    plate.SetColor(PlateColor);
    return plate.Object();
}

} // namespace

void LocalAdNetwork::Settings::Describe(Base::Fields& f) {
    FIELDS(f, LoadSeconds, FilmSeconds, CloseSeconds, Picture, Revenue, Country);
}

LocalAdNetwork::~LocalAdNetwork() {
    // An open ad may have stopped the clock, and the game would stay frozen without this.
    if (isShowing) App().clock.SetStopped(false);
    // The close button and the GoBack handler capture this object, so the screen must not outlive
    // it. No callbacks are called here.
    for (auto& object : {screen, banner})
        if (object) object->Destroy();
}

void LocalAdNetwork::Load(AdModule module, const std::string&, std::function<void(const LoadResult&)> done) {
    const auto found = Options.Modules.find(module);
    // Noted at the request, so the next load uses reloadDelay even if this one ends with an error.
    const bool isFirst = loadedOnce.insert(module).second;
    const float seconds = found == Options.Modules.end() ? Options.LoadSeconds
                          : isFirst                      ? found->second.firstLoadDelay
                                                         : found->second.reloadDelay;
    loading += Scheduler::Instance().CallMethodWithDelay(
        [this, done = std::move(done)] {
            // LoadError is read when the delay ends, so a change during the wait still counts.
            done({LoadError, "local", "simulated"});
        },
        seconds, Options.Modules.empty() ? SchedulerTime::Real : SchedulerTime::Scaled);
}

void LocalAdNetwork::Show(AdModule module, const std::string&, const std::string& placement,
                          ShowCallbacks newCallbacks) {
    if (!ShowError.empty()) return newCallbacks.onEvent(ShowEvent::DisplayFailed, {ShowError, "simulated"});
    if (module == AdModule::Banner) {
        DrawBanner(placement);
        bannerCallbacks = newCallbacks;
        bannerKeys = ListenToKeys(module, [this](AdActionResultType result) { CloseBanner(result); });
        return newCallbacks.onEvent(ShowEvent::Displayed, {});
    }
    callbacks = std::move(newCallbacks);
    isShowing = true;
    // Close() compares the rest with 0 to tell a finished film from a skipped one, so it must be
    // set before the ad can be closed.
    remainingSeconds = Options.FilmSeconds;
    // An ad after a return to the game comes unexpectedly. Stops the game, or it would go on behind the ad. On a phone,
    // the page of the ad does this.
    App().clock.SetStopped(placement == AdPlacementType::Background && !Options.UsesGameTime);
    // Comes before Play(), whose loop needs the screen, the countdown and the close button.
    Draw(module, placement);
    playing.Start([this, module] { return Play(module); });
    keys = ListenToKeys(module, [this](AdActionResultType result) { Close(result); });
}

// The handler keeps a reference into Options.Modules, so the entry must stay there as long as the
// connection lives.
Base::Connection LocalAdNetwork::ListenToKeys(AdModule module, std::function<void(AdActionResultType)> close) const {
    const auto found = Options.Modules.find(module);
    if (found == Options.Modules.end()) return {};
    return App().input.KeyPressed.Subscribe([&settings = found->second, close = std::move(close)](Engine::Key key) {
        const auto hotKey =
            std::ranges::find(settings.hotKeys, static_cast<std::int32_t>(key), &AdCloseStatusHotKey::hotkey);
        // The key forces its result: with the default hot key, Escape reports Success even with 9
        // of 10 seconds left and the close button still hidden.
        if (hotKey != settings.hotKeys.end()) close(hotKey->closeResultType);
    });
}

Engine::Routine LocalAdNetwork::Play(AdModule module) {
    callbacks.onEvent(ShowEvent::Displayed, {});
    if (Options.Revenue > 0) callbacks.onPaid({.revenue = Options.Revenue, .networkName = "local"});
    // A rewarded video can be closed at once, at the price of the reward; an interstitial hides
    // its button for CloseSeconds.
    float closeIn = module == AdModule::RewardedVideo ? 0 : Options.CloseSeconds;
    // Computes the time of each frame from SteadyNow(), because SteadyDelta() is 0 while the game is stopped.
    for (double lastFrame = App().clock.SteadyNow(); screen; co_await Engine::NextFrame()) {
        const double now = App().clock.SteadyNow();
        // std::exchange returns the time of the last frame and stores the new one: frames at
        // 100.00 and 100.02 give 0.02. The first pass gives 0.
        const auto steady = static_cast<float>(now - std::exchange(lastFrame, now));
        const float passed = Options.UsesGameTime ? App().clock.Delta() : steady;
        remainingSeconds = std::max(remainingSeconds - passed, 0.0f);
        closeIn -= passed;
        closeButton->SetActive(closeIn <= 0);
        // Rounded up, so 0.2 seconds still read 1, and 0 appears only once closing counts as
        // Success.
        countdown->SetText(std::to_string(static_cast<int>(std::ceil(remainingSeconds))));
    }
}

void LocalAdNetwork::Close(std::optional<AdActionResultType> forcedResult) {
    // The button, a key, GoBack and the game can all close the ad; a second call ends here, so
    // nothing is reported twice.
    if (!std::exchange(isShowing, false)) return;
    App().clock.SetStopped(false);
    // Closed after 4 of 10 seconds, 6 are left and the result is Skip; once the rest is 0 it is
    // Success.
    const auto result =
        forcedResult.value_or(remainingSeconds > 0 ? AdActionResultType::Skip : AdActionResultType::Success);
    keys = {};
    playing.Stop();
    if (screen) screen->Destroy();
    const ShowCallbacks closedCallbacks = std::move(callbacks); // moved: a callback may show the next ad
    // The clock already runs again when the listeners are told. They get the result first,
    // Rewarded only after Success, and Hidden last.
    closedCallbacks.onResult(result);
    if (result == AdActionResultType::Success) closedCallbacks.onEvent(ShowEvent::Rewarded, {});
    closedCallbacks.onEvent(ShowEvent::Hidden, {});
}

void LocalAdNetwork::Draw(AdModule module, const std::string& placement) {
    SceneObject& adScreen = AddAdScreen("LocalAd");
    screen = &adScreen;
    auto& background = Engine::AddChild<Engine::Image>(adScreen, "Background", {});
    background.Rectangle().Stretch();
    background.SetColor(BackgroundColor);
    if (const auto sprite = Options.Picture.empty() ? nullptr : App().content.Load<Engine::Sprite>(Options.Picture)) {
        auto& picture = Engine::AddChild<Engine::Image>(adScreen, "Picture", {800, 800});
        picture.SetSprite(std::const_pointer_cast<Engine::Sprite>(sprite));
    }
    Engine::AddText(AddPlate(adScreen, "Title", {0.5f, 0}, {0, 330}, {900, 130}),
                    Options.Modules.empty() ? "Advertisement" : std::string(Base::NameOf(module)), 60);
    Engine::AddText(AddPlate(adScreen, "Placement", {0.5f, 0}, {0, 200}, {900, 90}), placement, 36);
    countdown = &Engine::AddText(AddPlate(adScreen, "Time", {0, 1}, {130, -190}, {130, 130}), "", 60);
    SceneObject& close = Engine::AddButton(adScreen, "Close", {130, 130}, [this] { Close(); }).Object();
    close.Rectangle()->Place({1, 1}, {-130, -190}, {130, 130});
    close.Get<Engine::Image>()->SetColor(PlateColor);
    Engine::AddText(close, "X", 64);
    closeButton = &close;
    // Going back is ignored while the button is inactive, so it can't cut the wait for an
    // interstitial short.
    adScreen.Add<TakesInput>().GoBack = [this] {
        if (closeButton->IsActive()) Close();
    };
}

void LocalAdNetwork::DrawBanner(const std::string& placement) {
    SceneObject& adScreen = AddAdScreen("LocalBanner");
    banner = &adScreen;
    const Vector2 size = Vector2(static_cast<float>(Banner.phoneWidth), BannerStyle::PhoneHeight) * PhonePixel;
    const float anchorY = Banner.isAtTop ? 1 : 0;
    // A place from Options.Banner replaces the computed one entirely. Otherwise the plate moves
    // inwards from the edge by half its height: with a size.y of 150, by -75 at the top and 75 at
    // the bottom.
    const BannerPlace place =
        Options.Banner ? Options.Banner() : BannerPlace{{0.5f, anchorY}, {0, (0.5f - anchorY) * size.y}, size};
    auto& plate = Engine::AddChild<Engine::Image>(adScreen, "Banner", place.size);
    plate.Rectangle().Place(place.anchor, place.offset, place.size);
    plate.SetColor(BackgroundColor);
    Engine::AddText(plate.Object(), "BANNER: " + placement, 44);
}

// Reports nothing to the callbacks; CloseBanner() adds that for a banner closed by a key.
void LocalAdNetwork::HideBanner() {
    bannerKeys = {};
    if (banner) banner->Destroy();
}

void LocalAdNetwork::CloseBanner(AdActionResultType result) {
    HideBanner();
    // Moved out first, because a listener may show the next banner, which stores its callbacks in
    // the same member.
    const ShowCallbacks closedCallbacks = std::move(bannerCallbacks);
    closedCallbacks.onResult(result);
    closedCallbacks.onEvent(ShowEvent::Hidden, {});
}

} // namespace Modules::General
