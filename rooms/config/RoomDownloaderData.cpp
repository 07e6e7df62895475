/*
 * Puts a pulsing debug picture on a canvas of its own. Init builds the canvas, the component and
 * the image, and Update places and fades that image anew each time, so it follows a change of
 * screen size.
 */
#include "rooms/config/RoomDownloaderData.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/time/Clock.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/window/Screen.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

RoomAddressableDebugDownloadIndicator& RoomAddressableDebugDownloadIndicator::Init(const RoomDownloaderData* data) {
    constexpr int Order = 20000;
    Engine::Canvas& canvas = Engine::AddCanvas("DebugAddressableDownloadIndicator");
    canvas.SetOrder(Order);
    auto& indicator = canvas.Object().Add<RoomAddressableDebugDownloadIndicator>();
    indicator.image = &Engine::AddChild<Engine::Image>(canvas.Object(), "Image", {});
    // The canvas has a high order, so a picture that took touches would keep them from what lies
    // beneath.
    indicator.image->takesTouches = false;
    if (data && data->roomDownloadIndicator)
        indicator.image->SetSprite(data->roomDownloadIndicator);
    else
        Engine::Log::Error("Debug room download indicator texture is not set in RoomDownloaderData config!");
    return indicator;
}

void RoomAddressableDebugDownloadIndicator::Update() {
    const Base::Vector2 screen = Engine::App().screen.Size();
    // On a screen of 1080 x 1920 the side is 75.6 and the centre lies 52.92 from the right edge.
    const float side = 0.07f * std::min(screen.x, screen.y);
    image->Rectangle().Place({1, 0.5f}, {-0.7f * side, 0}, {side, side}); // with a gap of 0.2 * side to the edge
    // The absolute value keeps alpha between 0 and 1. Unscaled time keeps the pulse going when
    // game time is slowed or stopped.
    image->SetAlpha(std::abs(static_cast<float>(std::sin(Engine::App().clock.UnscaledNow()))));
}

} // namespace Dodi
