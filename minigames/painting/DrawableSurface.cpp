/*
 * Draws strokes into a render target and keeps a second one, `below`, for brushes to read, since a
 * texture can't reliably be read while it is drawn into. Drawing, clearing and copying go through
 * Paint(), which scales corners from 0..1 to pixels and does nothing without a graphics device.
 * Brush strokes copy the painting to `below` once a frame, whereas ApplySpreading() draws into
 * `below` and swaps both textures. ReleaseUnused() drops `below` after a pause, and Below() makes
 * it anew on demand.
 */
#include "minigames/painting/DrawableSurface.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Texture.h"
#include "engine/time/Clock.h"
#include "minigames/framework/data/ImageCompression.h"

#include <vector>

namespace QuonMinigames::PaintingMinigames {

using Base::Vector2;
using Base::Vector3;
using Engine::Clear;
using Engine::Texture;
using Engine::Vertex;

namespace {

// Two triangles that share the edge between corners 1 and 2. Corners must come in the order of
// WholeSurface: (0,0), (1,0), (0,1), (1,1). Listed in a circle instead, the triangles would
// overlap and leave a gap.
constexpr std::uint16_t Quad[] = {0, 1, 2, 1, 3, 2};
const Vertex WholeSurface[] = {{{0, 0}, {0, 0}, {}}, {{1, 0}, {1, 0}, {}}, {{0, 1}, {0, 1}, {}}, {{1, 1}, {1, 1}, {}}};

void Paint(const Texture& target, Clear clear, std::span<const Vertex> corners,
           std::span<const std::uint16_t> triangles, const Texture* texture, const Engine::Material& material,
           const Engine::ShaderValues* shaderValues = nullptr) {
    auto& drawing = Engine::App().drawing;
    if (!drawing.Device()) return;
    // Scales a copy, as the corners belong to the caller: on a target of 512 x 256, (0.5, 0.5)
    // becomes (256, 128). Without corners, as in Clear(), just the clearing remains.
    std::vector<Vertex> scaled(corners.begin(), corners.end());
    for (Vertex& corner : scaled)
        corner.position = {corner.position.x * float(target.width), corner.position.y * float(target.height)};
    Engine::Painter painter(Engine::View::Overlay(target.Size()));
    painter.Draw(scaled, triangles, texture, material, shaderValues);
    drawing.Device()->Draw(painter, &target, clear, Base::Color::Clear, drawing.forAllShaders);
}

/// Draws a texture all over a render target.
void Copy(const Texture& from, const Texture& to, const Engine::Material& material, Clear clear) {
    Paint(to, clear, WholeSurface, Quad, &from, material);
}
// Clears first, so that old contents can't show through transparent parts of the source.
void Copy(const Texture& from, const Texture& to) {
    Copy(from, to, *Engine::App().drawing.StandardMaterial(), Clear::Color);
}

} // namespace

/// Creates a render target. Its pixels are undefined at first.
static std::shared_ptr<Texture> MakeTarget(int width, int height) {
    auto target = std::make_shared<Texture>(width, height, Texture::Format::Target);
    target->surface.depthBits = 0;
    return target;
}

DrawableSurface::DrawableSurface(int width, int height) : painting(MakeTarget(width, height)) { Clear(); }

const Texture& DrawableSurface::Below() {
    if (!below) {
        below = MakeTarget(painting->width, painting->height);
        // The pixels of a new target are undefined, and ApplySpreading() draws here without
        // clearing.
        Paint(*below, Clear::Color, {}, {}, nullptr, *Engine::App().drawing.StandardMaterial());
        shaderValues.SetTexture("_Below", below);
    }
    belowUsedAt = Engine::App().clock.Now();
    return *below;
}

void DrawableSurface::ReleaseUnused() {
    constexpr double releaseDelay = 1; // seconds; the next stroke often comes soon
    // Last used at 12.5, the texture stays until 13.5. It must go together with "_Below", which
    // Below() sets again when it creates the next one.
    if (!below || Engine::App().clock.Now() < belowUsedAt + releaseDelay) return;
    below.reset();
    shaderValues.Remove("_Below");
}

void DrawableSurface::SetMask(std::shared_ptr<Texture> mask, bool inverted) {
    shaderValues.SetTexture("_Mask", std::move(mask));
    shaderValues.SetInt("_InvertMask", inverted);
}

void DrawableSurface::Draw(const Vertex (&corners)[4], const Engine::Material& brush) {
    // The first stroke of a frame takes the snapshot and later ones reuse it, so three overlapping
    // strokes in one frame don't see each other in "_Below".
    if (const auto frame = Engine::App().clock.FrameNumber(); frame != belowFrame) {
        belowFrame = frame;
        Copy(*painting, Below());
    }
    Paint(*painting, Clear::Nothing, corners, Quad, nullptr, brush, &shaderValues);
}

void DrawableSurface::DrawEverywhere(const Engine::Material& brush) { Draw(WholeSurface, brush); }

void DrawableSurface::Draw(std::span<const Vertex> corners, std::span<const std::uint16_t> triangles,
                           const Engine::Material* material) {
    // `shaderValues` is not passed on, so the material gets neither the mask nor "_Below".
    Paint(*painting, Clear::Nothing, corners, triangles, nullptr,
          material ? *material : *Engine::App().drawing.StandardMaterial());
}

void DrawableSurface::ApplySpreading(const Engine::Material& step) {
    Copy(*painting, Below(), step, Clear::Nothing);
    // The new state is in `below`, so the textures change places. "_Below" must follow, or brushes
    // would read the texture they draw into. A pointer copied from CurrentRT() before this refers
    // to the old state afterwards.
    std::swap(painting, below);
    shaderValues.SetTexture("_Below", below);
}

void DrawableSurface::Clear() {
    Paint(*painting, Clear::Color, {}, {}, nullptr, *Engine::App().drawing.StandardMaterial());
}

std::shared_ptr<Texture> DrawableSurface::GetCurrentTextureCopy() const {
    auto copy = MakeTarget(painting->width, painting->height);
    Copy(*painting, *copy);
    return copy;
}

void DrawableSurface::TakeTexture(const Texture& texture) { Copy(texture, *painting); }
void DrawableSurface::TakeTexture(const Texture& texture, const Engine::Material& material) {
    Copy(texture, *painting, material, Clear::Nothing);
}

int DrawableSurface::TextureWidth() const { return painting->width; }
int DrawableSurface::TextureHeight() const { return painting->height; }

ImageCompression::Image DrawableSurface::GetCompressionImage() const {
    constexpr int downScale = 4;
    const auto pixels = Engine::App().drawing.Device()->Read(*painting);
    return ImageCompression::Image(*ImageCompression::Image(*pixels).GetDownscaled(*pixels, downScale));
}

void DrawableSurface::RepackTexture() {
    const auto& app = Engine::App();
    if (!app.drawing.Device()) return;
    const auto timed = [&clock = app.clock](auto&& work) {
        const double start = clock.RealSinceStart();
        work();
        return float(clock.RealSinceStart() - start);
    };
    ImageCompression::Image image;
    // This time includes reading the pixels back and downscaling them, not just the compression.
    const float packing = timed([&] {
        image = GetCompressionImage();
        image.Compress();
    });
    const std::size_t size = image.PackedDataSize();
    const float unpacking = timed([&] { image.Decompress(); });
    Engine::Log::Message(Base::Format("Recompressed  to {0} in {1} + {2} sec.", size, packing, unpacking));
    std::shared_ptr<Texture> restored;
    const float restoring = timed([&] { restored = image.GetTexture(); });
    Engine::Log::Message(Base::Format("Repack restored in {0} sec.", restoring));
    // Stretches the smaller texture over the whole surface; the size of the painting stays the
    // same.
    TakeTexture(*restored);
}

} // namespace QuonMinigames::PaintingMinigames
