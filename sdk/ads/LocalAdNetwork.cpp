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

constexpr Base::Color Night{0.11f, 0.13f, 0.25f}, Plate{1, 1, 1, 0.16f};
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
    plate.SetColor(Plate);
    return plate.Object();
}

} // namespace

void LocalAdNetwork::Settings::Describe(Base::Fields& f) {
    FIELDS(f, LoadSeconds, FilmSeconds, CloseSeconds, Picture, Revenue, Country);
}

LocalAdNetwork::~LocalAdNetwork() {
    for (auto& drawn : {screen, banner})
        if (drawn) drawn->Destroy();
}

void LocalAdNetwork::Load(AdModule module, const std::string&, std::function<void(const Loaded&)> done) {
    const auto own = Options.Modules.find(module);
    const bool isFirst = loadedOnce.insert(module).second;
    const float seconds = own == Options.Modules.end() ? Options.LoadSeconds
                          : isFirst                    ? own->second.firstLoadDelay
                                                       : own->second.reloadDelay;
    loading += Scheduler::Instance().CallMethodWithDelay(
        [this, done = std::move(done)] {
            done({LoadError, "local", "it was told so"});
        },
        seconds, Options.Modules.empty() ? SchedulerTime::Real : SchedulerTime::Scaled);
}

void LocalAdNetwork::Show(AdModule module, const std::string&, const std::string& placement, Viewer newViewer) {
    if (!ShowError.empty()) return newViewer.tell(News::DisplayFailed, {ShowError, "it was told so"});
    if (module == AdModule::Banner) {
        DrawBanner(placement);
        viewerOfBanner = newViewer;
        keysOfBanner = ListenToKeys(module, [this](AdActionResultType result) { CloseBanner(result); });
        return newViewer.tell(News::Displayed, {});
    }
    viewer = std::move(newViewer);
    isShowing = true;
    left = Options.FilmSeconds;
    Draw(module, placement);
    playing.Start([this, module] { return Play(module); });
    keys = ListenToKeys(module, [this](AdActionResultType result) { Close(result); });
}

Base::Connection LocalAdNetwork::ListenToKeys(AdModule module, std::function<void(AdActionResultType)> close) const {
    const auto own = Options.Modules.find(module);
    if (own == Options.Modules.end()) return {};
    return App().input.KeyPressed.Subscribe([&settings = own->second, close = std::move(close)](Engine::Key key) {
        const auto found =
            std::ranges::find(settings.hotKeys, static_cast<std::int32_t>(key), &AdCloseStatusHotKey::hotkey);
        if (found != settings.hotKeys.end()) close(found->closeResultType);
    });
}

Engine::Routine LocalAdNetwork::Play(AdModule module) {
    viewer.tell(News::Displayed, {});
    if (Options.Revenue > 0) viewer.paid({.revenue = Options.Revenue, .networkName = "local"});
    float closeIn = module == AdModule::RewardedVideo ? 0 : Options.CloseSeconds;
    for (; screen; co_await Engine::NextFrame()) {
        const float passed = Options.UsesGameTime ? App().clock.Delta() : App().clock.UnscaledDelta();
        left = std::max(left - passed, 0.0f);
        closeIn -= passed;
        closeButton->SetActive(closeIn <= 0);
        countdown->SetText(std::to_string(static_cast<int>(std::ceil(left))));
    }
}

void LocalAdNetwork::Close(std::optional<AdActionResultType> how) {
    if (!std::exchange(isShowing, false)) return;
    const auto result = how.value_or(left > 0 ? AdActionResultType::Skip : AdActionResultType::Success);
    keys = {};
    playing.Stop();
    if (screen) screen->Destroy();
    const Viewer told = std::move(viewer); // moved: a callback may show the next ad
    told.ended(result);
    if (result == AdActionResultType::Success) told.tell(News::Rewarded, {});
    told.tell(News::Hidden, {});
}

void LocalAdNetwork::Draw(AdModule module, const std::string& placement) {
    SceneObject& drawn = AddAdScreen("LocalAd");
    screen = &drawn;
    auto& background = Engine::AddChild<Engine::Image>(drawn, "Background", {});
    background.Rectangle().Stretch();
    background.SetColor(Night);
    if (const auto sprite = Options.Picture.empty() ? nullptr : App().content.Load<Engine::Sprite>(Options.Picture)) {
        auto& picture = Engine::AddChild<Engine::Image>(drawn, "Picture", {800, 800});
        picture.SetSprite(std::const_pointer_cast<Engine::Sprite>(sprite));
    }
    Engine::AddText(AddPlate(drawn, "Title", {0.5f, 0}, {0, 330}, {900, 130}),
                    Options.Modules.empty() ? "Advertisement" : std::string(Base::NameOf(module)), 60);
    Engine::AddText(AddPlate(drawn, "Placement", {0.5f, 0}, {0, 200}, {900, 90}), placement, 36);
    countdown = &Engine::AddText(AddPlate(drawn, "Time", {0, 1}, {130, -190}, {130, 130}), "", 60);
    SceneObject& close = Engine::AddButton(drawn, "Close", {130, 130}, [this] { Close(); }).Object();
    close.Rectangle()->Place({1, 1}, {-130, -190}, {130, 130});
    close.Get<Engine::Image>()->SetColor(Plate);
    Engine::AddText(close, "X", 64);
    closeButton = &close;
    drawn.Add<TakesInput>().GoBack = [this] {
        if (closeButton->IsActive()) Close();
    };
}

void LocalAdNetwork::DrawBanner(const std::string& placement) {
    SceneObject& drawn = AddAdScreen("LocalBanner");
    banner = &drawn;
    const Vector2 size = Vector2(static_cast<float>(Banner.phoneWidth), BannerLook::PhoneHeight) * PhonePixel;
    const float side = Banner.isAtTop ? 1 : 0;
    const BannerPlace place =
        Options.Banner ? Options.Banner() : BannerPlace{{0.5f, side}, {0, (0.5f - side) * size.y}, size};
    auto& plate = Engine::AddChild<Engine::Image>(drawn, "Banner", place.size);
    plate.Rectangle().Place(place.anchor, place.offset, place.size);
    plate.SetColor(Night);
    Engine::AddText(plate.Object(), "BANNER: " + placement, 44);
}

void LocalAdNetwork::HideBanner() {
    keysOfBanner = {};
    if (banner) banner->Destroy();
}

void LocalAdNetwork::CloseBanner(AdActionResultType result) {
    HideBanner();
    const Viewer told = std::move(viewerOfBanner);
    told.ended(result);
    told.tell(News::Hidden, {});
}

} // namespace Modules::General
