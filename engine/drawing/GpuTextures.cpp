#include "engine/drawing/GpuTextures.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Blocks.h"
#include "engine/time/Clock.h"

#include <EGL/egl.h>
#include <GLES2/gl2ext.h>

#include <algorithm>
#include <functional>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <utility>

namespace Engine {

bool HasExtension(std::string_view name) {
    GLint count = 0;
    glGetIntegerv(GL_NUM_EXTENSIONS, &count);
    for (GLuint i = 0; i < GLuint(count); ++i)
        if (name == reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, i))) return true;
    return false;
}

GpuTexture::GpuTexture(int width, int height, const std::shared_ptr<GpuMemory>& memory)
    : width(width), height(height), memory(memory) {
    glGenTextures(1, &name);
}

GpuTexture::~GpuTexture() { Release(); }

void GpuTexture::Release() {
    const auto lasting = memory.lock();
    if (!lasting) return; // deleted with its context
    memory.reset();
    lasting->bytes -= bytes;
    glDeleteTextures(1, &name);
    glDeleteRenderbuffers(1, &depth);
    glDeleteFramebuffers(1, &framebuffer);
}

void GpuTexture::Count(std::size_t more) {
    bytes += more;
    memory.lock()->bytes += more;
}

void GpuTexture::MakeDrawable(bool smooth, const Texture::Surface& surface) {
    mipmapsAreOld = surface.steps > 1;
    if (framebuffer) return;
    glBindTexture(GL_TEXTURE_2D, name);
    if (!mipmapsAreOld) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, smooth ? GL_LINEAR : GL_NEAREST);
    GLint before = 0; // something else may be drawn into at the moment
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, name, 0);
    if (surface.depthBits > 0) {
        const bool hasStencil = surface.depthBits > 16;
        glGenRenderbuffers(1, &depth);
        glBindRenderbuffer(GL_RENDERBUFFER, depth);
        glRenderbufferStorage(GL_RENDERBUFFER, hasStencil ? GL_DEPTH24_STENCIL8 : GL_DEPTH_COMPONENT16, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, hasStencil ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT,
                                  GL_RENDERBUFFER, depth);
        Count(std::size_t(width) * std::size_t(height) * (hasStencil ? 4 : 2));
    }
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        throw std::runtime_error("The graphics driver cannot draw into a picture of this kind");
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
}

std::shared_ptr<Texture> GpuTexture::Read() const {
    auto picture = std::make_shared<Texture>(width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, picture->ChangePixels().data());
    return picture;
}

/// Several samples for each pixel, which are turned into the pixels of a texture. Chips that draw tile by tile do that
/// while they draw, and never store the samples; others need memory for them.
class GpuSamples {
public:
    GpuSamples(int width, int height, int samples) : width(width), height(height), samples(samples) {
        glGenFramebuffers(1, &framebuffer);
        glGenRenderbuffers(2, buffers);
    }
    GpuSamples(const GpuSamples&) = delete;
    ~GpuSamples() {
        glDeleteRenderbuffers(2, buffers);
        glDeleteFramebuffers(1, &framebuffer);
    }

    bool Suit(const GpuTexture& other, int wanted) const {
        return samples == wanted && width == other.width && height == other.height;
    }

    /// Returns a framebuffer to draw into the texture, or 0 if the driver cannot do that.
    GLuint FramebufferOf(const GpuTexture& texture) {
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        if (!isWhole) isWhole = DrawThrough(texture.name) || Store();
        if (attach) attach(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.name, 0, samples);
        return *isWhole ? framebuffer : 0;
    }

    /// Turns the samples into pixels, after everything is drawn.
    void PutTogether(GLuint target, const Base::Rect& part) const {
        constexpr GLenum spent[] = {GL_DEPTH_STENCIL_ATTACHMENT, GL_COLOR_ATTACHMENT0};
        if (attach) return glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, spent);
        const auto x = GLint(part.x), y = GLint(part.y), right = x + GLint(part.width), top = y + GLint(part.height);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target);
        glBlitFramebuffer(x, y, right, top, x, y, right, top, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 2, spent);
    }

private:
    bool DrawThrough(GLuint texture) {
        if (!HasExtension("GL_EXT_multisampled_render_to_texture")) return false;
        attach = reinterpret_cast<PFNGLFRAMEBUFFERTEXTURE2DMULTISAMPLEEXTPROC>(
            eglGetProcAddress("glFramebufferTexture2DMultisampleEXT"));
        const auto store = reinterpret_cast<PFNGLRENDERBUFFERSTORAGEMULTISAMPLEEXTPROC>(
            eglGetProcAddress("glRenderbufferStorageMultisampleEXT"));
        if (attach && store) {
            attach(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0, samples);
            glBindRenderbuffer(GL_RENDERBUFFER, buffers[0]);
            store(GL_RENDERBUFFER, samples, GL_DEPTH24_STENCIL8, width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, buffers[0]);
            if (glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE) return true;
        }
        attach = nullptr;
        return false;
    }
    bool Store() {
        constexpr GLenum formats[] = {GL_RGBA8, GL_DEPTH24_STENCIL8},
                         places[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_STENCIL_ATTACHMENT};
        for (int i = 0; i < 2; ++i) {
            glBindRenderbuffer(GL_RENDERBUFFER, buffers[i]);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, formats[i], width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, places[i], GL_RENDERBUFFER, buffers[i]);
        }
        return glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    }

    const int width, height, samples;
    GLuint framebuffer = 0, buffers[2] = {};
    PFNGLFRAMEBUFFERTEXTURE2DMULTISAMPLEEXTPROC attach = nullptr; // null if the chip must store the samples
    std::optional<bool> isWhole; // whether the driver can do it; empty until it was tried
};

GraphicsDevice::Textures::Textures(bool mayTakeBlocks)
    : takesBlocks(mayTakeBlocks && HasExtension("GL_KHR_texture_compression_astc_ldr")) {}
GraphicsDevice::Textures::~Textures() = default;

std::unique_ptr<GpuTexture> GraphicsDevice::Textures::Make(int width, int height) const {
    auto made = std::make_unique<GpuTexture>(width, height, memory);
    glBindTexture(GL_TEXTURE_2D, made->name);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
    made->Count(std::size_t(width) * std::size_t(height) * 4);
    made->MakeDrawable(true);
    return made;
}

GpuTexture::FilePixels GraphicsDevice::Textures::Read(const Texture& texture, int steps) const {
    // `texture` exists until the end: its destructor waits for this thread.
    return GpuTexture::FilePixels([&texture, steps, unpacks = !takesBlocks] {
        auto blocks = ReadBlocks(texture, steps);
        if (!blocks || !unpacks) return blocks;
        static std::mutex oneAfterTheOther; // each picture takes all cores, and much memory
        const std::lock_guard lock(oneAfterTheOther);
        for (Blocks& step : *blocks) {
            const auto pixels = ToRgba(step);
            step.bytes.assign(pixels.begin(), pixels.end());
        }
        return blocks;
    });
}

/// Fills the texture that is bound.
void GraphicsDevice::Textures::SendBlocks(const Texture& texture, GpuTexture& to) const {
    const auto coming = std::exchange(to.coming, {});
    const auto& blocks = coming.Get();
    if (!blocks) {
        Log::Error(blocks.GetError().ToText());
        constexpr std::uint8_t invisible[4] = {};
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, 1, 1);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, invisible);
        return;
    }
    const GLenum format = takesBlocks ? GL_COMPRESSED_RGBA_ASTC_6x6_KHR : GL_RGBA8;
    glTexStorage2D(GL_TEXTURE_2D, GLsizei(blocks->size()), format, texture.width, texture.height);
    for (GLint i = 0; const Blocks& step : *blocks) {
        if (takesBlocks)
            glCompressedTexSubImage2D(GL_TEXTURE_2D, i++, 0, 0, step.width, step.height, format,
                                      GLsizei(step.bytes.size()), step.bytes.data());
        else
            glTexSubImage2D(GL_TEXTURE_2D, i++, 0, 0, step.width, step.height, GL_RGBA, GL_UNSIGNED_BYTE,
                            step.bytes.data());
        to.Count(step.bytes.size());
    }
}

static bool HasMipmaps(const Texture& texture) {
    if (texture.format == Texture::Format::Target) return texture.smooth && texture.surface.steps > 1;
    return texture.smooth && texture.format != Texture::Format::Alpha;
}

std::shared_ptr<GpuTexture> GraphicsDevice::Textures::MakeRoomFor(const Texture& texture) {
    auto room = std::make_shared<GpuTexture>(texture.width, texture.height, memory);
    const bool isAlpha = texture.format == Texture::Format::Alpha, hasMipmaps = HasMipmaps(texture);
    const bool isTarget = texture.format == Texture::Format::Target;
    glBindTexture(GL_TEXTURE_2D, room->name);
    int steps = 1;
    for (int side = std::max(texture.width, texture.height); hasMipmaps && side > 1; side /= 2) ++steps;
    if (isTarget) steps = std::clamp(texture.surface.steps, 1, steps);
    if (texture.format == Texture::Format::Blocks) {
        ofFiles.push_back(room);
        room->coming = Read(texture, steps);
    } else {
        constexpr GLenum colors[] = {GL_RGBA8, GL_RGBA4, GL_RGB5_A1};
        const auto kind = isTarget ? static_cast<std::size_t>(texture.surface.colors) : 0;
        glTexStorage2D(GL_TEXTURE_2D, steps, isAlpha ? GL_R8 : colors[kind], texture.width, texture.height);
        const std::size_t bytes = std::size_t(texture.width) * std::size_t(texture.height) *
                                  (isAlpha ? 1
                                   : kind  ? 2
                                           : 4);
        room->Count(hasMipmaps ? bytes * 4 / 3 : bytes);
    }
    if (isAlpha)
        for (const GLenum channel : {GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B, GL_TEXTURE_SWIZZLE_A})
            glTexParameteri(GL_TEXTURE_2D, channel, GL_RED);
    const GLint edge = texture.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, texture.smooth ? GL_LINEAR : GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                    hasMipmaps       ? GL_LINEAR_MIPMAP_LINEAR
                    : texture.smooth ? GL_LINEAR
                                     : GL_NEAREST);
    return room;
}

void GraphicsDevice::Textures::SendChanges(const Texture& texture, const std::vector<std::uint8_t>& pixels,
                                           GpuTexture& to) {
    if (texture.changedFrom >= texture.changedTo || pixels.empty()) return;
    const std::size_t row = std::size_t(texture.width) * std::size_t(texture.BytesPerPixel());
    glBindTexture(GL_TEXTURE_2D, to.name);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, texture.changedFrom, texture.width, texture.changedTo - texture.changedFrom,
                    texture.format == Texture::Format::Alpha ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE,
                    &pixels[row * std::size_t(texture.changedFrom)]);
    if (HasMipmaps(texture)) glGenerateMipmap(GL_TEXTURE_2D);
    texture.changedFrom = texture.changedTo = 0;
    to.look = NewLook();
}

GpuTexture& GraphicsDevice::Textures::Take(const Texture& texture) {
    auto known = std::static_pointer_cast<GpuTexture>(texture.onDevice);
    std::shared_ptr<Texture> kept;
    if (!known || known->memory.lock() != memory) {
        if (known) kept = known->kept;
        texture.onDevice = known = MakeRoomFor(texture);
        texture.changedFrom = 0;
        texture.changedTo = texture.height;
    }
    known->usedAt = App().clock.UnscaledNow();
    if (known->coming.HasBegun()) {
        if (!canWait && !known->coming.IsReady()) {
            lacksPictures = true;
            if (!nothing) nothing = Make(1, 1);
            return *nothing;
        }
        glBindTexture(GL_TEXTURE_2D, known->name);
        SendBlocks(texture, *known);
    }
    if (known->look == 0) known->look = NewLook();
    SendChanges(texture, kept ? kept->pixels : texture.pixels, *known);
    if (kept) TakeTarget(texture);
    if (HasMipmaps(texture) && std::exchange(known->mipmapsAreOld, false)) {
        glBindTexture(GL_TEXTURE_2D, known->name);
        glGenerateMipmap(GL_TEXTURE_2D);
    }
    return *known;
}

std::uint64_t GraphicsDevice::Textures::LookOf(const Texture& texture) {
    auto* const known = static_cast<GpuTexture*>(texture.onDevice.get());
    // A texture that no shader reads is not on the chip. Its address stands for its content.
    if (!known || known->memory.lock() != memory) return reinterpret_cast<std::uintptr_t>(&texture);
    known->usedAt = App().clock.UnscaledNow();
    const bool hasChanged = texture.changedFrom < texture.changedTo && !texture.pixels.empty();
    return hasChanged ? ~known->look : known->look;
}

GpuTexture& GraphicsDevice::Textures::TakeTarget(const Texture& texture) {
    GpuTexture& target = Take(texture);
    if (!target.framebuffer) targets.push_back(std::static_pointer_cast<GpuTexture>(texture.onDevice));
    target.MakeDrawable(texture.smooth, texture.surface);
    return target;
}

std::shared_ptr<Texture> GraphicsDevice::Textures::Borrow(int width, int height) {
    width = std::max(width, 1);
    height = std::max(height, 1);
    for (auto& [target, wasUsed] : lent) {
        if (target.use_count() > 1 || target->width != width || target->height != height) continue;
        wasUsed = true;
        return target;
    }
    auto target = std::make_shared<Texture>(width, height, Texture::Format::Target);
    target->surface.depthBits = 0;
    Take(*target).MakeDrawable(true, target->surface);
    lent.push_back({target, true});
    return target;
}

void GraphicsDevice::Textures::TakeBack() {
    std::erase_if(lent, [](Lent& one) { return !std::exchange(one.wasUsed, false) && one.target.use_count() == 1; });
}

void GraphicsDevice::Textures::ReleaseUnused() {
    TakeBack();     // in case nothing has been drawn since
    Release(10, 0); // not earlier, because the next screen often shows much of what the last one did
    surplusGoesAt = App().clock.UnscaledNow() + 5;
}

void GraphicsDevice::Textures::ReleaseSurplus(std::size_t enough) {
    if (!surplusGoesAt || App().clock.UnscaledNow() < *surplusGoesAt) return;
    surplusGoesAt.reset();
    Release(3, enough);
}

void GraphicsDevice::Textures::Release(double unusedSeconds, std::size_t enough) {
    std::vector<std::shared_ptr<GpuTexture>> known;
    for (const auto& one : std::exchange(ofFiles, {}))
        if (auto texture = one.lock(); texture && !texture->memory.expired()) known.push_back(std::move(texture));
    std::ranges::sort(known, std::greater(), &GpuTexture::bytes);
    const double before = App().clock.UnscaledNow() - unusedSeconds;
    for (const auto& texture : known)
        if (texture->usedAt < before && memory->bytes > enough)
            texture->Release();
        else
            ofFiles.push_back(texture);
}

void GraphicsDevice::Textures::KeepTargets() const {
    for (auto& target : targets)
        if (const auto lasting = target.lock()) lasting->kept = lasting->Read();
}

void GraphicsDevice::Textures::ForgetKept() {
    std::erase_if(targets, [](const std::weak_ptr<GpuTexture>& target) {
        const auto lasting = target.lock();
        if (lasting) lasting->kept.reset();
        return !lasting;
    });
}

GLuint GraphicsDevice::Textures::FramebufferWithSamples(const GpuTexture& surface, int wanted) {
    GLint most = 1;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    const int count = std::min(wanted, most);
    if (!samples || !samples->Suit(surface, count))
        samples = std::make_unique<GpuSamples>(surface.width, surface.height, count);
    return samples->FramebufferOf(surface);
}

void GraphicsDevice::Textures::PutSamplesTogether(const GpuTexture& surface, const Base::Rect& part) const {
    samples->PutTogether(surface.framebuffer, part);
}

void GraphicsDevice::Textures::ForgetSamples() { samples.reset(); }

} // namespace Engine
