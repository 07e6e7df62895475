#pragma once

#include "base/BackgroundResult.h"
#include "engine/drawing/Blocks.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Texture.h"

#include <GLES3/gl3.h>

#include <optional>
#include <string_view>
#include <vector>

namespace Engine {

class GpuSamples;

/// True if the driver has this OpenGL extension.
bool HasExtension(std::string_view name);

/// Exists as long as the graphics device and its context. After that, objects of the context are gone, and must not be
/// deleted.
struct GpuMemory {
    std::size_t bytes = 0; // of all textures
};

/// Texture on the graphics chip. It can be drawn with and into.
struct GpuTexture {
    GpuTexture(int width, int height, const std::shared_ptr<GpuMemory>& memory);
    GpuTexture(const GpuTexture&) = delete;
    GpuTexture& operator=(const GpuTexture&) = delete;
    ~GpuTexture();

    /// Frees the texture on the chip. It is made anew when it is needed again.
    void Release();
    /// Adds to the memory that this texture needs, and to that of all textures.
    void AddBytes(std::size_t more);
    void MakeDrawable(bool smooth, const Texture::Surface& surface = {});
    /// Returns a copy of what was drawn into it.
    std::shared_ptr<Texture> Read() const;

    using FilePixels = Base::BackgroundResult<Base::Result<std::vector<Blocks>>>;

    const int width, height;
    GLuint name = 0, depth = 0, framebuffer = 0;
    std::size_t bytes = 0;
    std::uint64_t contentId = 0;     // a new number after each change
    double usedAt = 0;               // time of the last frame that showed it
    bool mipmapsAreOld = false;      // it was drawn into, so its mipmaps must be made again
    std::shared_ptr<Texture> backup; // of its content, for the next device
    FilePixels pendingPixels;        // its pixels, while they are read from the file
    std::weak_ptr<GpuMemory> memory;
};

/// The game's textures on the graphics chip, and textures that are lent for a while.
class GraphicsDevice::Textures {
public:
    explicit Textures(bool mayTakeBlocks);
    ~Textures();

    const std::shared_ptr<GpuMemory> memory = std::make_shared<GpuMemory>();

    /// Returns the counterpart of a texture, with all changes of its pixels.
    GpuTexture& Take(const Texture& texture);
    /// Textures are read from their files on other threads. Take() waits for that, or, if this is false, returns an
    /// invisible texture and sets `lacksTextures`.
    bool canWait = true;
    /// Set when a texture was missing. Reset at the end of each frame.
    bool lacksTextures = false;
    /// Begins to read the pixels of a texture from its file, unless that has been done.
    void ReadAhead(const Texture& texture);
    /// Like Take(), but to draw into the texture or to read it back.
    GpuTexture& TakeTarget(const Texture& texture);
    /// Returns a number for the content. Textures with the same number have the same pixels.
    std::uint64_t ContentIdOf(const Texture& texture);
    std::uint64_t NewContentId() { return ++lastContentId; }
    /// Makes a texture that is no counterpart of another one.
    std::unique_ptr<GpuTexture> Make(int width, int height) const;

    std::shared_ptr<Texture> Borrow(int width, int height);
    /// Frees lent textures that nobody holds and nobody has borrowed since the last call.
    void TakeBack();
    /// Frees textures that can be read from a file again and were not drawn for a while.
    void ReleaseUnused();
    /// Some seconds after ReleaseUnused(), also frees textures that were not drawn since, the largest first, until all
    /// textures need no more than `maxBytes` bytes. Must be called in each frame.
    void ReleaseSurplus(std::size_t maxBytes);
    /// Copies to main memory what was drawn into textures, until the next frame.
    void KeepTargets() const;
    void ForgetBackups();

    /// Returns a framebuffer to draw into the surface with several samples for each pixel, or 0 if the driver cannot do
    /// that.
    GLuint FramebufferWithSamples(const GpuTexture& surface, int wanted);
    /// Turns the samples into pixels of the surface, after everything is drawn.
    void ResolveSamples(const GpuTexture& surface, const Base::Rect& part) const;
    void ForgetSamples();

private:
    struct Lent {
        std::shared_ptr<Texture> target;
        bool wasUsed; // in this frame
    };

    /// Makes the counterpart of a texture, still without pixels.
    std::shared_ptr<GpuTexture> Allocate(const Texture& texture);
    void SendChanges(const Texture& texture, const std::vector<std::uint8_t>& pixels, GpuTexture& to);
    /// Reads the pixels from the texture's file on another thread, in a format that the chip takes.
    GpuTexture::FilePixels Read(const Texture& texture, int levels) const;
    void SendBlocks(const Texture& texture, GpuTexture& to) const;
    /// Frees textures that come from files and were not drawn for some seconds, the largest first, until all textures
    /// need no more than `maxBytes` bytes.
    void Release(double unusedSeconds, std::size_t maxBytes);

    const bool takesBlocks;
    std::uint64_t lastContentId = 0;
    std::unique_ptr<GpuTexture> placeholder; // invisible; for textures that are still missing
    std::unique_ptr<GpuSamples> samples;     // for the surface that was last drawn with several samples
    std::vector<Lent> lent;
    std::vector<std::weak_ptr<GpuTexture>> targets; // textures that were drawn into
    std::vector<std::weak_ptr<GpuTexture>> fileTextures;
    std::optional<double> surplusReleasedAt; // time at which ReleaseSurplus() frees textures; empty if it has done so
};

} // namespace Engine
