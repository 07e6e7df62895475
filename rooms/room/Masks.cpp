/*
 * Renders the pictures of the active masks into a texture that is offered to all shaders. Masks
 * enter and leave the shared MaskMap as they are enabled and disabled; MaskManager has the map
 * drawn from the room camera's view ahead of drawing, and clears it when it is disabled itself.
 */
#include "rooms/room/Masks.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Painter.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"
#include "sdk/log/CustomDebug.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

// --- RoomMask

Engine::Renderer* RoomMask::MaskRenderer() const { return Object().Get<Engine::Renderer>(); }

void RoomMask::Created() {
    Object().SetLayer(Engine::ObjectLayerOf(LayerName));
    if (auto* renderer = MaskRenderer())
        renderer->OwnMaterial().SetShader(MaskShader);
    else
        CustomDebug::LogError("A \"RoomMask\" needs a picture of its own: " + Object().Name());
}

void RoomMask::Enabled() {
    // Only masks with a picture are listed, which is why MaskMap::Draw uses MaskRenderer() without
    // a null check.
    if (MaskRenderer()) App().The<MaskMap>().Add(*this);
}
void RoomMask::Disabled() { App().The<MaskMap>().Remove(*this); }

// --- MaskManager

void MaskManager::Describe(Base::Fields& f) { f("roomCamera", roomCamera, {.child = "."}); }

void MaskManager::Created() {
    // Clears just the bit of the mask layer, so the camera skips these pictures and its other
    // layers stay as they are.
    roomCamera->layers &= ~(1u << Engine::ObjectLayerOf(RoomMask::LayerName));
    connections += App().drawing.AboutToDraw.Subscribe([this] {
        if (IsLive()) App().The<MaskMap>().Draw(roomCamera->GetView());
    });
}

void MaskManager::Disabled() { App().The<MaskMap>().Clear(); }

// --- MaskMap

void MaskMap::Draw(const Engine::View& view) {
    Engine::Drawing& drawing = App().drawing;
    if (masks.empty() || !drawing.Device()) return Clear();
    const int width = static_cast<int>(view.pixels.width), height = static_cast<int>(view.pixels.height);
    // The texture is reused until the view changes its size. After Clear() it is null and gets
    // created anew.
    if (!map || map->width != width || map->height != height)
        map = std::make_shared<Engine::Texture>(width, height, Engine::Texture::Format::Target);

    std::vector<Engine::Renderer*> renderers;
    for (const RoomMask* mask : masks) renderers.push_back(mask->MaskRenderer());
    // Stable, so masks of equal order are drawn in the order in which they were enabled.
    std::ranges::stable_sort(renderers, {}, &Engine::Renderer::Order);
    Engine::Painter painter(view);
    for (Engine::Renderer* renderer : renderers) renderer->Draw(painter);
    drawing.Device()->Draw(painter, map.get(), Engine::Clear::Color, Base::Color::Clear, drawing.forAllShaders);
    drawing.forAllShaders.SetTexture("_MaskMap", map);
    drawing.forAllShaders.SetFloat("_MaskMapFlag", 1);
}

void MaskMap::Clear() {
    map.reset();
    App().drawing.forAllShaders.Remove("_MaskMap");
    App().drawing.forAllShaders.SetFloat("_MaskMapFlag", 0);
}

} // namespace Dodi
