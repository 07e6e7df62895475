/*
 * Keeps the chip's counterparts of the game's textures: it makes their storage, sends pixels,
 * draws into them and frees them. Take() is the centre: it allocates a counterpart if this device
 * has none, uploads blocks read on another thread or changed rows, and refreshes mipmaps.
 * TakeTarget() builds on it and adds a framebuffer. Counterparts share a GpuMemory, which totals
 * their bytes and whose end tells them that the context is gone. The calls need the graphics
 * context, so the background work only reads and unpacks files. GpuSamples sits between drawing
 * and a texture: first its framebuffer is taken, then drawn into, then resolved.
 */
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

// Reserves only a name. Whoever makes the storage must report its size through AddBytes(), because
// Release() subtracts that sum from the total.
GpuTexture::GpuTexture(int width, int height, const std::shared_ptr<GpuMemory>& memory)
    : width(width), height(height), memory(memory) {
    glGenTextures(1, &name);
}

GpuTexture::~GpuTexture() { Release(); }

// Dropping `memory` marks the texture as released: a second call, such as the one from the
// destructor, returns at once, and Take() sees that the counterpart no longer belongs to its
// device and allocates another.
void GpuTexture::Release() {
    const auto gpuMemory = memory.lock();
    if (!gpuMemory) return; // deleted with its context
    memory.reset();
    pendingPixels = {};
    gpuMemory->bytes -= bytes;
    glDeleteTextures(1, &name);
    // OpenGL ignores the name 0, so a texture without a depth buffer or framebuffer needs no check
    // here.
    glDeleteRenderbuffers(1, &depth);
    glDeleteFramebuffers(1, &framebuffer);
}

// Must not be called after Release() or after the end of the device, since `memory` is then empty.
void GpuTexture::AddBytes(std::size_t more) {
    bytes += more;
    memory.lock()->bytes += more;
}

// Called before each drawing into the texture, not just the first. The mipmaps are marked as old
// each time, while the framebuffer is made once and then kept.
void GpuTexture::MakeDrawable(bool smooth, const Texture::Surface& surface) {
    mipmapsAreOld = surface.mipmapLevels > 1;
    if (framebuffer) return;
    glBindTexture(GL_TEXTURE_2D, name);
    // Make() sets no filter of its own, so it is set here. With mipmaps, the filter from
    // Allocate() has to stay.
    if (!mipmapsAreOld) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, smooth ? GL_LINEAR : GL_NEAREST);
    GLint before = 0; // something else may be drawn into at the moment
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, name, 0);
    if (surface.depthBits > 0) {
        // More than 16 bits bring a stencil buffer along: 24 + 8 bits are 4 bytes for each pixel,
        // against 2 bytes for plain 16 bits. A surface of 100 x 50 pixels thus adds 20000 or 10000
        // bytes.
        const bool hasStencil = surface.depthBits > 16;
        glGenRenderbuffers(1, &depth);
        glBindRenderbuffer(GL_RENDERBUFFER, depth);
        glRenderbufferStorage(GL_RENDERBUFFER, hasStencil ? GL_DEPTH24_STENCIL8 : GL_DEPTH_COMPONENT16, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, hasStencil ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT,
                                  GL_RENDERBUFFER, depth);
        AddBytes(std::size_t(width) * std::size_t(height) * (hasStencil ? 4 : 2));
    }
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        throw std::runtime_error("The graphics driver cannot draw into a picture of this kind");
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
}

// Needs a framebuffer, so MakeDrawable() must have run before. The framebuffer stays bound
// afterwards; callers that go on drawing must bind their own.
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

    // The size and sample count are fixed for the lifetime of the object, so a surface that
    // differs in one of them needs a new one.
    bool Fits(const GpuTexture& other, int wanted) const {
        return samples == wanted && width == other.width && height == other.height;
    }

    /// Returns a framebuffer to draw into the texture, or 0 if the driver cannot do that.
    GLuint FramebufferOf(const GpuTexture& texture) {
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        // Tried once, with the first texture. The direct way comes first, as it needs no memory
        // for the samples; Store() is the fallback.
        if (!isSupported) isSupported = AttachDirectly(texture.name) || Store();
        // The same object serves different textures of equal size, so the current one is attached
        // on each call.
        if (attach) attach(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.name, 0, samples);
        return *isSupported ? framebuffer : 0;
    }

    /// Turns the samples into pixels, after everything is drawn.
    void Resolve(GLuint target, const Base::Rect& part) const {
        // The order matters: the direct way discards only the first entry, depth and stencil. Its
        // colour attachment is the texture itself, which must keep its pixels.
        constexpr GLenum discarded[] = {GL_DEPTH_STENCIL_ATTACHMENT, GL_COLOR_ATTACHMENT0};
        if (attach) return glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, discarded);
        const auto x = GLint(part.x), y = GLint(part.y), right = x + GLint(part.width), top = y + GLint(part.height);
        // FramebufferOf() has bound the framebuffer with the samples for reading and drawing. Only
        // the drawing side changes here, so the samples remain the source of the copy.
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target);
        // OpenGL ES demands equal rectangles on both sides when samples are resolved, so this step
        // cannot move or stretch the picture.
        glBlitFramebuffer(x, y, right, top, x, y, right, top, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 2, discarded);
    }

private:
    bool AttachDirectly(GLuint texture) {
        // eglGetProcAddress() may return an address even for a function that the driver does not
        // support, so a pointer alone proves nothing.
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
        // A null `attach` is what sends FramebufferOf() and Resolve() the other way, so it must
        // not survive a failed attempt.
        attach = nullptr;
        return false;
    }
    // Replaces whatever AttachDirectly() has left attached: both attachments get storage of their
    // own, and Resolve() later copies the colours into the texture.
    bool Store() {
        constexpr GLenum formats[] = {GL_RGBA8, GL_DEPTH24_STENCIL8},
                         attachments[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_STENCIL_ATTACHMENT};
        for (int i = 0; i < 2; ++i) {
            glBindRenderbuffer(GL_RENDERBUFFER, buffers[i]);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, formats[i], width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachments[i], GL_RENDERBUFFER, buffers[i]);
        }
        return glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    }

    const int width, height, samples;
    GLuint framebuffer = 0, buffers[2] = {};
    PFNGLFRAMEBUFFERTEXTURE2DMULTISAMPLEEXTPROC attach = nullptr; // null if the chip must store the samples
    std::optional<bool> isSupported; // whether the driver can do it; empty until it was tried
};

GraphicsDevice::Textures::Textures(bool mayTakeBlocks)
    : takesBlocks(mayTakeBlocks && HasExtension("GL_KHR_texture_compression_astc_ldr")) {}
// Defined here because GpuSamples is incomplete in the header, and std::unique_ptr needs the
// complete type to delete it.
GraphicsDevice::Textures::~Textures() = default;

std::unique_ptr<GpuTexture> GraphicsDevice::Textures::Make(int width, int height) const {
    auto made = std::make_unique<GpuTexture>(width, height, memory);
    glBindTexture(GL_TEXTURE_2D, made->name);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
    made->AddBytes(std::size_t(width) * std::size_t(height) * 4);
    made->MakeDrawable(true);
    return made;
}

GpuTexture::FilePixels GraphicsDevice::Textures::Read(const Texture& texture, int levels) const {
    // `texture` exists until the end: its destructor waits for this thread.
    return GpuTexture::FilePixels([&texture, levels, unpacks = !takesBlocks] {
        auto blocks = ReadBlocks(texture, levels);
        if (!blocks || !unpacks) return blocks;
        static std::mutex unpackMutex; // each picture takes all cores, and much memory
        const std::lock_guard lock(unpackMutex);
        for (Blocks& level : *blocks) {
            const auto pixels = ToRgba(level);
            // The level keeps its width and height, but its bytes are now RGBA pixels.
            // SendBlocks() relies on this and chooses the upload call by `takesBlocks` alone.
            level.bytes.assign(pixels.begin(), pixels.end());
        }
        return blocks;
    });
}

/// Fills the texture that is bound.
void GraphicsDevice::Textures::SendBlocks(const Texture& texture, GpuTexture& to) const {
    // Moving the result out ends the pending state, so Take() does not come here again for this
    // counterpart. The local variable keeps the pixels alive during the upload and frees them
    // afterwards.
    const auto pendingPixels = std::exchange(to.pendingPixels, {});
    const auto& blocks = pendingPixels.Get();
    if (!blocks) {
        Log::Error(blocks.GetError().ToText());
        // A file that cannot be read becomes a single transparent pixel. The error is logged once,
        // and drawing goes on with a valid texture.
        constexpr std::uint8_t invisible[4] = {};
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, 1, 1);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, invisible);
        return;
    }
    const GLenum format = takesBlocks ? GL_COMPRESSED_RGBA_ASTC_6x6_KHR : GL_RGBA8;
    // The number of levels comes from what was read, not from a new calculation.
    glTexStorage2D(GL_TEXTURE_2D, GLsizei(blocks->size()), format, texture.width, texture.height);
    for (GLint i = 0; const Blocks& level : *blocks) {
        if (takesBlocks)
            glCompressedTexSubImage2D(GL_TEXTURE_2D, i++, 0, 0, level.width, level.height, format,
                                      GLsizei(level.bytes.size()), level.bytes.data());
        else
            glTexSubImage2D(GL_TEXTURE_2D, i++, 0, 0, level.width, level.height, GL_RGBA, GL_UNSIGNED_BYTE,
                            level.bytes.data());
        to.AddBytes(level.bytes.size());
    }
}

// Decides both how many levels are allocated and whether they are refreshed later, so Allocate(),
// SendChanges() and Take() must all ask here. Textures drawn into have to request mipmaps; others
// get them if they are smooth and not of the Alpha format.
static bool HasMipmaps(const Texture& texture) {
    if (texture.format == Texture::Format::Target) return texture.smooth && texture.surface.mipmapLevels > 1;
    return texture.smooth && texture.format != Texture::Format::Alpha;
}

std::shared_ptr<GpuTexture> GraphicsDevice::Textures::Allocate(const Texture& texture) {
    auto gpuTexture = std::make_shared<GpuTexture>(texture.width, texture.height, memory);
    const bool isAlpha = texture.format == Texture::Format::Alpha, hasMipmaps = HasMipmaps(texture);
    const bool isTarget = texture.format == Texture::Format::Target;
    glBindTexture(GL_TEXTURE_2D, gpuTexture->name);
    int levels = 1;
    // Counts the halvings of the longer side down to 1: 256 x 64 gives 9 levels, and 100 x 100
    // gives 7 (100, 50, 25, 12, 6, 3, 1). Without mipmaps it stays at 1, which also caps the next
    // line.
    for (int side = std::max(texture.width, texture.height); hasMipmaps && side > 1; side /= 2) ++levels;
    if (isTarget) levels = std::clamp(texture.surface.mipmapLevels, 1, levels);
    if (texture.format == Texture::Format::Blocks) {
        // Storage follows in SendBlocks(), when the pixels are there. The list lets Release() find
        // textures that can be read again; textures without a file must not get into it, or their
        // content would be lost.
        fileTextures.push_back(gpuTexture);
        gpuTexture->pendingPixels = Read(texture, levels);
    } else {
        constexpr GLenum colors[] = {GL_RGBA8, GL_RGBA4, GL_RGB5_A1};
        // The value of the enumerator is the index into `colors`, so both must keep the same
        // order. Index 0 takes 4 bytes for each pixel, the others 2.
        const auto kind = isTarget ? static_cast<std::size_t>(texture.surface.colors) : 0;
        glTexStorage2D(GL_TEXTURE_2D, levels, isAlpha ? GL_R8 : colors[kind], texture.width, texture.height);
        const std::size_t bytes = std::size_t(texture.width) * std::size_t(texture.height) *
                                  (isAlpha ? 1
                                   : kind  ? 2
                                           : 4);
        // Each level has a quarter of the pixels of the one before, so a full chain adds about a
        // third: 256 x 256 pixels of 4 bytes are 262144 bytes, or 349525 with mipmaps.
        gpuTexture->AddBytes(hasMipmaps ? bytes * 4 / 3 : bytes);
    }
    // The single channel is stored as red. Shaders read the same value from all four channels.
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
    return gpuTexture;
}

void GraphicsDevice::Textures::SendChanges(const Texture& texture, const std::vector<std::uint8_t>& pixels,
                                           GpuTexture& to) {
    // The range is half open. It stays as it is when there are no pixels in main memory, as for
    // textures from files; ContentIdOf() therefore makes the same check.
    if (texture.changedFrom >= texture.changedTo || pixels.empty()) return;
    const std::size_t row = std::size_t(texture.width) * std::size_t(texture.BytesPerPixel());
    glBindTexture(GL_TEXTURE_2D, to.name);
    // Rows are packed without gaps. The default alignment of 4 would misread Alpha textures whose
    // width is not a multiple of 4.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    // Whole rows are sent. With 64 pixels of 4 bytes, a row has 256 bytes, so a change from row 10
    // to 20 sends 10 rows, beginning at byte 2560.
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, texture.changedFrom, texture.width, texture.changedTo - texture.changedFrom,
                    texture.format == Texture::Format::Alpha ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE,
                    &pixels[row * std::size_t(texture.changedFrom)]);
    if (HasMipmaps(texture)) glGenerateMipmap(GL_TEXTURE_2D);
    texture.changedFrom = texture.changedTo = 0;
    to.contentId = NewContentId();
}

GpuTexture& GraphicsDevice::Textures::Take(const Texture& texture) {
    auto gpuTexture = std::static_pointer_cast<GpuTexture>(texture.onDevice);
    std::shared_ptr<Texture> backup;
    // True for a texture that was never on the chip, one that was released, and one from an
    // earlier device. The backup must be saved before the old counterpart is replaced, and all
    // rows count as changed so that the new one is filled.
    if (!gpuTexture || gpuTexture->memory.lock() != memory) {
        if (gpuTexture) backup = gpuTexture->backup;
        texture.onDevice = gpuTexture = Allocate(texture);
        texture.changedFrom = 0;
        texture.changedTo = texture.height;
    }
    gpuTexture->usedAt = App().clock.UnscaledNow();
    if (gpuTexture->pendingPixels.HasBegun()) {
        if (!canWait && !gpuTexture->pendingPixels.IsReady()) {
            lacksTextures = true;
            if (!placeholder) placeholder = Make(1, 1);
            // The real counterpart stays pending, and a later call tries again. `lacksTextures`
            // keeps this frame from counting as complete.
            return *placeholder;
        }
        glBindTexture(GL_TEXTURE_2D, gpuTexture->name);
        SendBlocks(texture, *gpuTexture);
    }
    // Numbers start at 1, so 0 means that none was given yet. Copy() in GraphicsDevice replaces
    // the number with one of its own.
    if (gpuTexture->contentId == 0) gpuTexture->contentId = NewContentId();
    SendChanges(texture, backup ? backup->pixels : texture.pixels, *gpuTexture);
    // This calls Take() again, but only once: the counterpart now belongs to this device, so the
    // inner call finds no backup.
    if (backup) TakeTarget(texture); // so that KeepTargets() copies it again, even if nothing more is drawn into it
    // Mipmaps are made when the texture is next taken, not after each drawing, so several drawings
    // in a row cost one refresh at most per call.
    if (HasMipmaps(texture) && std::exchange(gpuTexture->mipmapsAreOld, false)) {
        glBindTexture(GL_TEXTURE_2D, gpuTexture->name);
        glGenerateMipmap(GL_TEXTURE_2D);
    }
    return *gpuTexture;
}

void GraphicsDevice::Textures::ReadAhead(const Texture& texture) {
    const auto* before = static_cast<const GpuTexture*>(texture.onDevice.get());
    if (texture.format != Texture::Format::Blocks || (before && before->memory.lock() == memory)) return;
    const auto gpuTexture = Allocate(texture);
    // Counts as use, so that a texture read ahead for the next place is not freed before it was
    // ever drawn.
    gpuTexture->usedAt = App().clock.UnscaledNow();
    gpuTexture->contentId = NewContentId();
    texture.onDevice = gpuTexture;
}

std::uint64_t GraphicsDevice::Textures::ContentIdOf(const Texture& texture) {
    auto* const gpuTexture = static_cast<GpuTexture*>(texture.onDevice.get());
    // A texture that no shader reads is not on the chip. Its address stands for its content.
    if (!gpuTexture || gpuTexture->memory.lock() != memory) return reinterpret_cast<std::uintptr_t>(&texture);
    // Frames that are only compared do not draw, but their textures must still count as used, or
    // Release() would free them while the picture stands still.
    gpuTexture->usedAt = App().clock.UnscaledNow();
    // Changes that have not been sent to the chip have no number yet. The inverted one only says that the texture
    // differs.
    const bool hasChanged = texture.changedFrom < texture.changedTo && !texture.pixels.empty();
    // Counted numbers are small, so inverted ones stay apart from them: 5 becomes 2^64 - 6.
    return hasChanged ? ~gpuTexture->contentId : gpuTexture->contentId;
}

GpuTexture& GraphicsDevice::Textures::TakeTarget(const Texture& texture) {
    GpuTexture& target = Take(texture);
    // A missing framebuffer means the first drawing, so each counterpart is listed once. This must
    // be checked before MakeDrawable() creates it.
    if (!target.framebuffer) targets.push_back(std::static_pointer_cast<GpuTexture>(texture.onDevice));
    target.MakeDrawable(texture.smooth, texture.surface);
    return target;
}

std::shared_ptr<Texture> GraphicsDevice::Textures::Borrow(int width, int height) {
    width = std::max(width, 1);
    height = std::max(height, 1);
    for (auto& [target, wasUsed] : lent) {
        // A count of 1 means that only `lent` holds the texture, so its borrower is done with it.
        // Sizes must match exactly.
        if (target.use_count() > 1 || target->width != width || target->height != height) continue;
        wasUsed = true;
        return target;
    }
    auto target = std::make_shared<Texture>(width, height, Texture::Format::Target);
    target->surface.depthBits = 0;
    // Avoids TakeTarget() on purpose of the list: intermediate results stay out of `targets`, so
    // KeepTargets() does not copy them.
    Take(*target).MakeDrawable(true, target->surface);
    lent.push_back({target, true});
    return target;
}

void GraphicsDevice::Textures::TakeBack() {
    std::erase_if(lent, [](Lent& lentTexture) {
        // The flag must be reset first, also for textures still held. A texture returned in one
        // frame thus survives the next call, and goes at the one after if nobody borrows it in
        // between.
        return !std::exchange(lentTexture.wasUsed, false) && lentTexture.target.use_count() == 1;
    });
}

void GraphicsDevice::Textures::ReleaseUnused() {
    TakeBack();     // in case nothing has been drawn since
    // The limit of 0 bytes means that age alone decides.
    Release(10, 0); // not earlier, because the next screen often shows much of what the last one did
    surplusReleasedAt = App().clock.UnscaledNow() + 5;
}

void GraphicsDevice::Textures::ReleaseSurplus(std::size_t maxBytes) {
    if (!surplusReleasedAt || App().clock.UnscaledNow() < *surplusReleasedAt) return;
    // Cleared before the work, so the surplus is released once for each ReleaseUnused() and not in
    // every later frame.
    surplusReleasedAt.reset();
    Release(3, maxBytes);
}

void GraphicsDevice::Textures::Release(double unusedSeconds, std::size_t maxBytes) {
    std::vector<std::shared_ptr<GpuTexture>> textures;
    // The list is rebuilt: entries whose texture is gone or already released drop out, and the
    // ones that are kept return below.
    for (const auto& fileTexture : std::exchange(fileTextures, {}))
        if (auto texture = fileTexture.lock(); texture && !texture->memory.expired())
            textures.push_back(std::move(texture));
    std::ranges::sort(textures, std::greater(), &GpuTexture::bytes);
    const double usedBefore = App().clock.UnscaledNow() - unusedSeconds;
    // Each release lowers the total, so the loop stops freeing at the limit. With a limit of 20
    // MB, 26 MB in use and old textures of 5, 2 and 1 MB, the first two go and the last stays.
    for (const auto& texture : textures)
        if (texture->usedAt < usedBefore && memory->bytes > maxBytes)
            texture->Release();
        else
            fileTextures.push_back(texture);
}

void GraphicsDevice::Textures::KeepTargets() const {
    for (auto& target : targets)
        if (const auto texture = target.lock()) texture->backup = texture->Read();
}

void GraphicsDevice::Textures::ForgetBackups() {
    // Also the place where entries of deleted textures leave the list.
    std::erase_if(targets, [](const std::weak_ptr<GpuTexture>& target) {
        const auto texture = target.lock();
        if (texture) texture->backup.reset();
        return !texture;
    });
}

GLuint GraphicsDevice::Textures::FramebufferWithSamples(const GpuTexture& surface, int wanted) {
    GLint maxSamples = 1;
    glGetIntegerv(GL_MAX_SAMPLES, &maxSamples);
    // Capped before the comparison: with a wish for 8 and a limit of 4, the existing object with 4
    // samples fits and is not made again in each frame.
    const int count = std::min(wanted, maxSamples);
    if (!samples || !samples->Fits(surface, count))
        samples = std::make_unique<GpuSamples>(surface.width, surface.height, count);
    return samples->FramebufferOf(surface);
}

void GraphicsDevice::Textures::ResolveSamples(const GpuTexture& surface, const Base::Rect& part) const {
    // Needs a preceding FramebufferWithSamples() for the same surface, with its framebuffer still
    // bound.
    samples->Resolve(surface.framebuffer, part);
}

void GraphicsDevice::Textures::ForgetSamples() { samples.reset(); }

} // namespace Engine
