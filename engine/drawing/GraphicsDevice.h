#pragma once

#include "base/Math.h"
#include "engine/drawing/Shadows.h"

#include <cstddef>
#include <memory>
#include <optional>

namespace Engine {

class Material;
class Painter;
class ShaderValues;
class Texture;
enum class Clear : std::uint8_t;

/// The graphics chip, or software that does its work. It draws with the graphics context that is current in the
/// constructor; a new context needs a new device. A frame is drawn into a texture, which can be shown in a window or
/// read back.
class GraphicsDevice {
public:
    /// If the chip does not know pixels in blocks, or `mayTakeBlocks` is false, it gets unpacked ones.
    explicit GraphicsDevice(bool mayTakeBlocks = true);
    ~GraphicsDevice();

    void BeginFrame(Base::Vector2 size);
    /// Must be called when everything is drawn.
    void EndFrame();

    /// While nothing moves, frames need not be drawn. After two equal ones, BeginTrial() returns true. Then the next
    /// frame is prepared like any other, but only compared with the last one. If EndTrial() returns true, they are
    /// equal, and the last one can stay.
    bool BeginTrial(Base::Vector2 size);
    bool EndTrial();
    /// Set during a trial: Draw() only notes what it would draw, and Copy() copies nothing.
    bool isTrial = false;
    /// Returns true if a frame has been drawn since the last call.
    bool TakeNewFrame();

    /// Draws into a texture, or into the frame if `target` is null. The painter's view says into which part.
    void Draw(const Painter& painter, const Texture* target, Clear clear, Base::Color background,
              const ShaderValues& forAllShaders);

    /// Samples for each pixel, so that meshes have smooth edges. Only has an effect for cameras that clear the colour,
    /// and as far as the chip can do it.
    int antialiasing = 1;
    /// Shadows of meshes on each other.
    ShadowSettings shadows;

    /// Lends a texture for an intermediate result. It has undefined content, and is returned by itself when nobody
    /// holds it any more.
    std::shared_ptr<Texture> Borrow(int width, int height);
    /// Returns a copy of a part of a texture, or of the frame if `from` is null. The copy is borrowed, too.
    std::shared_ptr<Texture> Copy(const Texture* from, const Base::Rect& part);

    /// Draws the frame into a part of the window, stretched to its size. The rest of the window becomes black.
    void Show(Base::Vector2 windowSize, const Base::Rect& part);
    /// Returns a copy of the frame.
    std::shared_ptr<Texture> Read() const;
    /// Returns a copy of a texture after everything that was drawn into it.
    std::shared_ptr<Texture> Read(const Texture& target) const;

    /// Begins to read a texture from its file, on another thread, so that it is there when it is first drawn.
    void ReadAhead(const Texture& texture);
    /// Compiles the shader of a material before it is first drawn, since that takes a part of a frame or more.
    /// `isShaded`: for meshes on which other meshes throw shadows.
    void Compile(const Material& material, bool isShaded);

    /// Copies to main memory what was drawn into textures, until the next frame. If the graphics context is lost by
    /// then, the next device restores them from there; all other textures come from their files again.
    void KeepTargets();

    /// Frees textures on the chip that come from files and were not drawn for a while. They are read again when they
    /// are needed. To be called when the player goes to another place. If textures still need more than `EnoughMemory`
    /// some seconds later, the largest ones of the old place are freed, too.
    void ReleaseUnused();
    static constexpr std::size_t EnoughMemory = 20 << 20; // bytes

    struct Statistics {
        int calls = 0, vertices = 0;
        int batches = 0, setPasses = 0; // draw calls without meshes; changes of the material
    };
    /// Numbers of the last frame.
    Statistics GetStatistics() const { return statistics; }
    /// Returns how long the chip has worked on a frame, in seconds. The answer comes some frames later, and only while
    /// this function is called.
    std::optional<double> TakeFrameTime();
    /// Memory of all textures on the chip in bytes, without the frame itself.
    std::size_t Memory() const;

private:
    class Textures;
    struct Gpu;
    void BeginFrameHash();
    std::unique_ptr<Gpu> gpu;
    Statistics statistics;
};

} // namespace Engine
