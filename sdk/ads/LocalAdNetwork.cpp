#include "sdk/ads/LocalAdNetwork.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "sdk/device/TopScreen.h"
#include "sdk/time/Scheduler.h"

#include <cmath>

namespace Modules::General {

using Base::Vector2;
using Engine::App;
using Engine::SceneObject;

namespace {

constexpr Base::Color Night{0.11f, 0.13f, 0.25f}, Plate{1, 1, 1, 0.16f};
constexpr int BelowMessagesOfDevice = -1;
constexpr float PhonePixel = 3, BannerHeight = 50; // of a phone that is 375 wide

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
    playing.Stop();
    for (auto& drawn : {screen, banner})
        if (drawn) drawn->Destroy();
}

void LocalAdNetwork::Load(AdModule, const std::string&, std::function<void(const Loaded&)> done) {
    loading += Scheduler::Instance().CallMethodWithDelay(
        [this, done = std::move(done)] {
            done({LoadError, "local"});
        },
        Options.LoadSeconds, SchedulerTime::Real);
}

void LocalAdNetwork::Show(AdModule module, const std::string&, const std::string& placement, Viewer newViewer) {
    if (!ShowError.empty()) return newViewer.tell(News::DisplayFailed, ShowError);
    if (module == AdModule::Banner) {
        DrawBanner(placement);
        return newViewer.tell(News::Displayed, "");
    }
    viewer = std::move(newViewer);
    isShowing = true;
    left = Options.FilmSeconds;
    Draw(placement);
    playing = App().scenes.routines.Start(
        [this, canCloseAtOnce = module == AdModule::RewardedVideo] { return Play(canCloseAtOnce); });
}

Engine::Routine LocalAdNetwork::Play(bool canCloseAtOnce) {
    viewer.tell(News::Displayed, "");
    viewer.paid({.revenue = Options.Revenue, .networkName = "local"});
    for (; screen; co_await Engine::NextFrame()) {
        const bool wasOver = left <= 0;
        left = std::max(left - App().clock.UnscaledDelta(), 0.0f);
        if (left <= 0 && !wasOver) viewer.tell(News::Rewarded, "");
        const bool canClose = canCloseAtOnce || left <= std::max(Options.FilmSeconds - Options.CloseSeconds, 0.0f);
        closeButton->SetActive(canClose);
        countdown->SetText(std::to_string(static_cast<int>(std::ceil(left))));
    }
}

void LocalAdNetwork::Close() {
    if (!std::exchange(isShowing, false)) return;
    playing.Stop();
    if (screen) screen->Destroy();
    const Viewer told = std::move(viewer); // he may ask for the next one
    told.tell(News::Hidden, "");
}

void LocalAdNetwork::Draw(const std::string& placement) {
    SceneObject& drawn = AddTopScreen("LocalAd", BelowMessagesOfDevice);
    screen = &drawn;
    auto& background = Engine::AddChild<Engine::Image>(drawn, "Background", {});
    background.Rectangle().Stretch();
    background.SetColor(Night);
    if (const auto sprite = Options.Picture.empty() ? nullptr : App().content.Load<Engine::Sprite>(Options.Picture)) {
        auto& picture = Engine::AddChild<Engine::Image>(drawn, "Picture", {800, 800});
        picture.SetSprite(std::const_pointer_cast<Engine::Sprite>(sprite));
    }
    Engine::AddText(AddPlate(drawn, "Title", {0.5f, 0}, {0, 330}, {900, 130}), "Advertisement", 60);
    Engine::AddText(AddPlate(drawn, "Placement", {0.5f, 0}, {0, 200}, {900, 90}), placement, 36);
    countdown = &Engine::AddText(AddPlate(drawn, "Time", {0, 1}, {130, -190}, {130, 130}), "", 60);
    SceneObject& close = Engine::AddButton(drawn, "Close", {130, 130}, [this] { Close(); }).Object();
    close.Rectangle()->Place({1, 1}, {-130, -190}, {130, 130});
    close.Get<Engine::Image>()->SetColor(Plate);
    Engine::AddText(close, "X", 64);
    closeButton = &close;
}

void LocalAdNetwork::DrawBanner(const std::string& placement) {
    SceneObject& drawn = AddTopScreen("LocalBanner", BelowMessagesOfDevice);
    banner = &drawn;
    const Vector2 size = Vector2(static_cast<float>(Banner.phoneWidth), BannerHeight) * PhonePixel;
    const float side = Banner.isAtTop ? 1 : 0;
    auto& plate = Engine::AddChild<Engine::Image>(drawn, "Banner", size);
    plate.Rectangle().Place({0.5f, side}, {0, (0.5f - side) * size.y}, size);
    plate.SetColor(Night);
    Engine::AddText(plate.Object(), "BANNER: " + placement, 44);
}

void LocalAdNetwork::HideBanner() {
    if (banner) banner->Destroy();
}

} // namespace Modules::General
