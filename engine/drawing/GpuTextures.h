#pragma once

#include "base/Beside.h"
#include "engine/drawing/Blocks.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Texture.h"

#include <GLES3/gl3.h>

#include <string_view>
#include <vector>

namespace Engine {

class GpuSamples;

/// Whether the driver can do more than it must.
bool HasExtension(std::string_view name);

/// As long as it is there, so is the graphics context, and what was made in it is to be released by hand.
struct GpuMemory {
    std::size_t bytes = 0; // of all textures
};

/// A texture that can be drawn with and into.
struct GpuTexture {
    GpuTexture(int width, int height, const std::shared_ptr<GpuMemory>& memory);
    GpuTexture(const GpuTexture&) = delete;
    GpuTexture& operator=(const GpuTexture&) = delete;
    ~GpuTexture();

    /// Gives all of it back. Whoever has it finds that it has gone.
    void Release();
    void Count(std::size_t more);
    void MakeDrawable(bool smooth, const Texture::Surface& surface = {});
    /// What was drawn into it.
    std::shared_ptr<Texture> Read() const;

    using Content = Base::Beside<Base::Result<std::vector<Blocks>>>;

    const int width, height;
    GLuint name = 0, depth = 0, frame = 0;
    std::size_t bytes = 0;
    std::uint64_t look = 0;        // another one after each change
    double usedAt = 0;             // when it was last in a picture
    bool stepsAreOld = false;      // it was drawn into since its smaller copies were made
    std::shared_ptr<Texture> kept; // what was drawn into it, for the next device
    Content coming;                // from its file
    std::weak_ptr<GpuMemory> memory;
};

/// What the chip has of the game's textures, and those that it lends.
class GraphicsDevice::Textures {
public:
    explicit Textures(bool mayTakeBlocks);
    ~Textures();

    const std::shared_ptr<GpuMemory> memory = std::make_shared<GpuMemory>();

    /// The counterpart of a texture, with all pixels that have changed.
    GpuTexture& Take(const Texture& texture);
    /// Pictures are read from their files beside the game. Who can't wait for one gets nothing to see in its place,
    bool canWait = true;
    /// and this tells that it was so.
    bool lacksPictures = false;
    /// The same, to draw into it or to read it back.
    GpuTexture& TakeTarget(const Texture& texture);
    /// Two textures with the same look have the same pixels.
    std::uint64_t LookOf(const Texture& texture);
    std::uint64_t NewLook() { return ++lastLook; }
    /// One that no texture stands for.
    std::unique_ptr<GpuTexture> Make(int width, int height) const;

    std::shared_ptr<Texture> Borrow(int width, int height);
    /// Those come back that nobody holds and nobody has borrowed since the last time.
    void TakeBack();
    /// What has a file, and was in no picture for a while.
    void ReleaseUnused();
    /// Copies to main memory what was drawn into the targets of others, until the next frame.
    void KeepTargets() const;
    void ForgetKept();

    /// To draw with several samples a pixel. 0 when the driver will not do it.
    GLuint FrameWithSamples(const GpuTexture& surface, int wanted);
    /// When all is drawn.
    void PutSamplesTogether(const GpuTexture& surface, const Base::Rect& part) const;
    void ForgetSamples();

private:
    struct Lent {
        std::shared_ptr<Texture> target;
        bool wasUsed; // in this frame
    };

    /// Its counterpart, still without pixels.
    std::shared_ptr<GpuTexture> MakeRoomFor(const Texture& texture);
    void SendChanges(const Texture& texture, const std::vector<std::uint8_t>& pixels, GpuTexture& to);
    /// From its file, as the chip takes them.
    GpuTexture::Content Read(const Texture& texture, int steps) const;
    void SendBlocks(const Texture& texture, GpuTexture& to) const;

    const bool takesBlocks;
    std::uint64_t lastLook = 0;
    std::unique_ptr<GpuTexture> nothing; // to see
    std::unique_ptr<GpuSamples> samples; // of the picture that was last drawn with several
    std::vector<Lent> lent;
    std::vector<std::weak_ptr<GpuTexture>> targets; // that others own
    std::vector<std::weak_ptr<GpuTexture>> ofFiles;
};

} // namespace Engine
