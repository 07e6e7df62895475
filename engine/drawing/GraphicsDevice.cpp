/*
 * Runs a frame from BeginFrame() over Draw() and Copy() to EndFrame(), and puts the result into a
 * window with Show(). Drawing goes into a texture of the device, not into the window. Alongside, a
 * hash collects the settings and each Draw(), so that a trial can prepare the next frame, compare
 * it and draw nothing. BeginFrame() and BeginTrial() therefore start the hash in the same way, and
 * Draw() adds to it before it checks for a trial. The work on textures, shadows and shaders is
 * handed to the members of Gpu.
 */
#include "engine/drawing/GraphicsDevice.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Gpu.h"
#include "engine/time/FramePatience.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Engine {

GraphicsDevice::GraphicsDevice(bool mayTakeBlocks) {
    // OpenGL returns null here when no context is current, so this is checked before Gpu makes its
    // first objects.
    if (!glGetString(GL_VERSION)) throw std::runtime_error("There is no graphics context");
    gpu = std::make_unique<Gpu>(mayTakeBlocks);
}

// Defined here because Gpu is incomplete in the header, and std::unique_ptr needs the complete
// type.
GraphicsDevice::~GraphicsDevice() = default;

void GraphicsDevice::EndFrame() {
    gpu->stopwatch.End();
    // The frame is part of the total but cannot be freed, so its size is added to the limit.
    // Otherwise a large window would push out textures.
    gpu->textures.ReleaseSurplus(EnoughMemory + gpu->frame->bytes);
    // A frame with placeholders is reported as incomplete. Resetting the flag here gives the next
    // frame a fresh start.
    gpu->stillness.EndFrame(!std::exchange(gpu->textures.lacksTextures, false));
}

void GraphicsDevice::BeginFrameHash() {
    gpu->textures.canWait = true;
    gpu->textures.ForgetBackups();
    gpu->textures.TakeBack();
    // The reference leads to the hash inside `stillness`, so all that is added below lands there.
    ContentHash& hash = gpu->stillness.frame = {};
    // Settings change the picture without any Draw() differing, so they belong to the hash. Each
    // has its own bits: the values 4, 2 and 3 give 4 + 512 + 196608 = 197124.
    hash.Add(std::uint64_t(antialiasing) | std::uint64_t(shadows.ShadowQuality) << 8 |
             std::uint64_t(shadows.ShadowResolution) << 16);
    hash.AddBytes(shadows.ShadowDistance);
    hash.AddBytes(shadows.ShadowStrength);
    gpu->frame->contentId = 0;
}

bool GraphicsDevice::BeginTrial(Base::Vector2 size) {
    // The frame has whole, limited sides, so a size such as 800.5 never equals it, and such frames
    // are always drawn.
    if (!gpu->stillness.MayTry() || size != Base::Vector2(float(gpu->frame->width), float(gpu->frame->height)))
        return false;
    BeginFrameHash();
    return true;
}

bool GraphicsDevice::EndTrial() {
    // A trial takes the place of EndFrame(), so the surplus must be checked here too; it would
    // otherwise stay while nothing moves.
    gpu->textures.ReleaseSurplus(EnoughMemory + gpu->frame->bytes);
    return gpu->stillness.EndTrial();
}

bool GraphicsDevice::TakeNewFrame() { return gpu->stillness.TakeNewFrame(); }

std::optional<double> GraphicsDevice::TakeFrameTime() { return gpu->stopwatch.Take(); }

void GraphicsDevice::BeginFrame(Base::Vector2 size) {
    gpu->stopwatch.Begin();
    // A window without area still gets a frame of one pixel, since a texture needs at least that.
    const int width = std::clamp(static_cast<int>(size.x), 1, Texture::LargestSide);
    const int height = std::clamp(static_cast<int>(size.y), 1, Texture::LargestSide);
    if (!gpu->frame || gpu->frame->width != width || gpu->frame->height != height)
        gpu->frame = gpu->textures.Make(width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, gpu->frame->framebuffer);
    // glClear() obeys the scissor rectangle and the colour mask, which the last camera may have
    // left narrower than the frame.
    glScissor(0, 0, width, height);
    glColorMask(true, true, true, true);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    statistics = {};
    // The buffers for samples and shadows are given back as soon as the settings no longer need
    // them.
    if (antialiasing <= 1) gpu->textures.ForgetSamples();
    if (shadows.ShadowQuality == ShadowSettings::Quality::None) gpu->shadowMap.reset();
    gpu->stillness.BeginFrame();
    BeginFrameHash();
}

std::shared_ptr<Texture> GraphicsDevice::Borrow(int width, int height) { return gpu->textures.Borrow(width, height); }

std::shared_ptr<Texture> GraphicsDevice::Copy(const Texture* from, const Base::Rect& part) {
    // Without a frame there is nothing to copy from, so one is begun that is just large enough to
    // contain the part.
    if (!gpu->frame) BeginFrame(part.Max());
    // TakeTarget() also serves for reading, because the copy below needs a framebuffer of the
    // source.
    const GpuTexture& source = from ? gpu->textures.TakeTarget(*from) : *gpu->frame;
    auto copy = Borrow(static_cast<int>(part.width), static_cast<int>(part.height));
    ContentHash hash;
    // The number follows from the source and the part, not from a counter. Copies of unchanged
    // content thus get equal numbers in each frame, and a trial can find the frames equal. It is
    // set before the trial returns for that reason.
    hash.Add(source.contentId);
    hash.AddBytes(part);
    gpu->textures.Take(*copy).contentId = hash.Number();
    if (isTrial) return copy;
    glBindFramebuffer(GL_FRAMEBUFFER, source.framebuffer);
    glBindTexture(GL_TEXTURE_2D, gpu->textures.Take(*copy).name);
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, static_cast<GLint>(part.x), static_cast<GLint>(part.y), copy->width,
                        copy->height);
    return copy;
}

/// Directs drawing to a part of the picture, and clears that.
static void Begin(const Base::Rect& part, Clear clear, Base::Color background) {
    const auto x = static_cast<GLint>(part.x), y = static_cast<GLint>(part.y);
    const auto width = static_cast<GLsizei>(part.width), height = static_cast<GLsizei>(part.height);
    glViewport(x, y, width, height);
    glScissor(x, y, width, height);
    glColorMask(true, true, true, true);
    glStencilMask(0xFF);
    // Colours are multiplied by their alpha: (1, 0.5, 0) with alpha 0.5 clears to (0.5, 0.25, 0,
    // 0.5).
    glClearColor(background.r * background.a, background.g * background.a, background.b * background.a, background.a);
    // Stencil is cleared even for Clear::Nothing, so each drawing starts with an empty one.
    glClear(GLbitfield((clear == Clear::Color ? GL_COLOR_BUFFER_BIT : 0) |
                       (clear != Clear::Nothing ? GL_DEPTH_BUFFER_BIT : 0) | GL_STENCIL_BUFFER_BIT));
}

void GraphicsDevice::Draw(const Painter& painter, const Texture* target, Clear clear, Base::Color background,
                          const ShaderValues& forAllShaders) {
    GpuTexture& surface = target ? gpu->textures.TakeTarget(*target) : *gpu->frame;
    gpu->AddToFrameHash(surface, painter, clear, background, forAllShaders);
    if (isTrial) return;
    // A texture may be drawn into only once, so it must be complete.
    gpu->textures.canWait = App().The<FramePatience>().waits || target;
    const bool hasShadows = gpu->DrawShadows(painter, shadows, forAllShaders);
    const bool hasAllColors = !target || target->surface.colors == Texture::Surface::Colors::Rgba8;
    // Samples are discarded after each use, so they suit only drawings that clear the colour
    // first. They are stored as RGBA8, which the target must match to be resolved, and without
    // meshes they would bring nothing.
    const bool wantsSamples = antialiasing > 1 && clear == Clear::Color && hasAllColors &&
                              std::ranges::any_of(painter.Batches(), [](const auto& batch) { return batch.mesh; });
    const GLuint withSamples = wantsSamples ? gpu->textures.FramebufferWithSamples(surface, antialiasing) : 0;
    // Bound only now, because FramebufferWithSamples() leaves its own framebuffer bound even when
    // it returns 0.
    glBindFramebuffer(GL_FRAMEBUFFER, withSamples ? withSamples : surface.framebuffer);
    Begin(painter.view.pixels, clear, background);
    if (!painter.Batches().empty()) gpu->DrawBatches(painter, forAllShaders, hasShadows, statistics);
    if (!withSamples) return;
    gpu->textures.ResolveSamples(surface, painter.view.pixels);
    // Leaves the surface bound, as without samples.
    glBindFramebuffer(GL_FRAMEBUFFER, surface.framebuffer);
}

void GraphicsDevice::Show(Base::Vector2 windowSize, const Base::Rect& part) {
    if (!gpu->frame) return;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, gpu->frame->framebuffer);
    // Framebuffer 0 is the window. The scissor rectangle must cover all of it, since it limits
    // both the clearing and the copy.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glScissor(0, 0, static_cast<GLsizei>(windowSize.x), static_cast<GLsizei>(windowSize.y));
    glColorMask(true, true, true, true);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    const Base::Vector2 end = part.Max();
    glBlitFramebuffer(0, 0, gpu->frame->width, gpu->frame->height, static_cast<GLint>(part.x),
                      static_cast<GLint>(part.y), static_cast<GLint>(end.x), static_cast<GLint>(end.y),
                      GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

std::shared_ptr<Texture> GraphicsDevice::Read() const {
    if (!gpu->frame) throw std::logic_error("No frame has been drawn yet");
    return gpu->frame->Read();
}

std::shared_ptr<Texture> GraphicsDevice::Read(const Texture& target) const {
    // A texture that was never drawn into gets its framebuffer here, and changes of its pixels are
    // sent before they are read back.
    return gpu->textures.TakeTarget(target).Read();
}

void GraphicsDevice::ReadAhead(const Texture& texture) { gpu->textures.ReadAhead(texture); }

void GraphicsDevice::Compile(const Material& material, bool isShaded) {
    gpu->programs.Use(material, isShaded ? Programs::Purpose::Shaded : Programs::Purpose::Picture);
}

void GraphicsDevice::KeepTargets() { gpu->textures.KeepTargets(); }

void GraphicsDevice::ReleaseUnused() { gpu->textures.ReleaseUnused(); }

std::size_t GraphicsDevice::Memory() const {
    // The frame is counted among the textures and taken out again; the shadow map keeps its own
    // count, so it is added.
    return gpu->textures.memory->bytes - (gpu->frame ? gpu->frame->bytes : 0) +
           (gpu->shadowMap ? gpu->shadowMap->Bytes() : 0);
}

} // namespace Engine
