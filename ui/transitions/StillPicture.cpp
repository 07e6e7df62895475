/*
 * Puts a copy of the drawn frame on a canvas of its own, so that changes behind it stay hidden
 * until it fades. A StillPicture owns that canvas until FadeOut() hands it to the running fade.
 * BlurredPicture instead shows a blurred copy, made from one sharp picture that all covers share
 * through the application.
 */
#include "ui/transitions/StillPicture.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/ImageEffect.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "engine/window/Screen.h"

#include <utility>

namespace Dodi {

void StillPicture::FadeInto(float seconds, const std::function<void()>& change) {
    StillPicture before;
    // Has to come before the change, as it copies the frame that the player still sees.
    before.Take();
    change();
    before.FadeOut(seconds);
}

void StillPicture::Take() {
    constexpr int order = 11'900; // above all frames, and below the covers
    auto texture = Engine::App().drawing.CopyFrame();
    if (!texture) return;
    const Base::Vector2 size = Engine::App().screen.Size();
    Engine::Canvas& canvas = Engine::AddCanvas("Transition", nullptr, size, 1);
    canvas.SetOrder(order);
    auto& image = Engine::AddChild<Engine::TextureImage>(canvas.Object(), "Picture", size);
    image.Object().Rectangle()->Stretch();
    image.SetTexture(std::move(texture));
    pictureCanvas = &canvas;
}

void StillPicture::FadeOut(float seconds) {
    if (!pictureCanvas) return;
    // Giving up the canvas here keeps the destructor from removing it too early: in FadeInto() the
    // StillPicture is gone long before the fade ends.
    Engine::SceneObject& object = std::exchange(pictureCanvas, nullptr)->Object();
    auto& picture = *object.GetBelow<Engine::TextureImage>();
    picture.takesTouches = false; // the player already sees what is behind it
    Engine::FadeTo(picture, 0, seconds).SetEase(Engine::Ease::InOutSine).OnComplete([&object] { object.Destroy(); });
}

void StillPicture::Remove() {
    if (pictureCanvas && Engine::Application::Exists()) pictureCanvas->Object().Destroy();
    pictureCanvas = nullptr;
}

namespace {
/// Home screen as the player saw it last.
struct LastHomeScreen {
    std::shared_ptr<Engine::Texture> picture;
};
} // namespace

void BlurredPicture::Show(GameState from) const {
    auto* image = Object().Get<Engine::TextureImage>();
    auto& homePicture = Engine::App().The<LastHomeScreen>().picture;
    // A cover that leads home keeps the stored picture, and copies the frame only if there is
    // none.
    if (!homePicture || (from == GameState::Design && !isComingBack)) homePicture = Engine::App().drawing.CopyFrame();
    if (homePicture && image && material)
        image->SetTexture(Engine::ImageEffect::Blurred(homePicture, steps, *material));
}

void BlurredPicture::Destroyed() {
    if (isComingBack) Engine::App().The<LastHomeScreen>().picture = nullptr; // the player is home again
}

} // namespace Dodi
