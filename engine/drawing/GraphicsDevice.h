#pragma once

#include "base/Math.h"
#include "engine/drawing/Shadows.h"

#include <cstddef>
#include <memory>
#include <optional>

namespace Engine {

class Painter;
class ShaderValues;
class Texture;
enum class Clear : std::uint8_t;

/// The graphics chip, or a program that does its work. It lives as long as the graphics context that was current when
/// it was made. A frame is drawn into a picture of its own, which can be shown in a window or read back.
class GraphicsDevice {
public:
    /// Chips that don't know pictures in blocks get them unpacked; so does one that may not take them.
    explicit GraphicsDevice(bool mayTakeBlocks = true);
    ~GraphicsDevice();

    void BeginFrame(Base::Vector2 size);
    /// All of it is drawn.
    void EndFrame();

    /// While nothing moves, frames need not be drawn. Once two of them were alike, this says so, and the next one can
    /// be tried: all is done for it as for any other, but its pictures are only looked at. When it is like the last
    /// one, that one stays.
    bool BeginTrial(Base::Vector2 size);
    bool EndTrial();
    /// Of a trial. What is drawn meanwhile is not drawn, and copies are empty.
    bool onlyLooks = false;
    /// Whether there is another frame than at the last call.
    bool TakeNews();

    /// Draws into a texture, or into the frame without one. The painter's view says which part of it.
    void Draw(const Painter& painter, const Texture* target, Clear clear, Base::Color background,
              const ShaderValues& forAllShaders);

    /// So many samples a pixel, so that the edges of bodies have no steps. Only for what is drawn from a cleared
    /// picture on, and as far as the chip can.
    int antialiasing = 1;
    /// Those of bodies on each other.
    ShadowSettings shadows;

    /// A target for a step on the way to a picture, with anything on it. It comes back by itself when nobody holds it.
    std::shared_ptr<Texture> Borrow(int width, int height);
    /// What was drawn so far into a part of a texture, or of the frame without one; borrowed, too.
    std::shared_ptr<Texture> Copy(const Texture* from, const Base::Rect& part);

    /// Stretches the frame over the window's own picture.
    void Show(int windowWidth, int windowHeight);
    /// A copy of the frame.
    std::shared_ptr<Texture> Read() const;
    /// A copy of a texture as it is after everything that was drawn into it.
    std::shared_ptr<Texture> Read(const Texture& target) const;

    /// Copies to main memory what was drawn into textures, until the next frame. When the graphics context has gone by
    /// then, the next device goes on from there; all else comes from its files again.
    void KeepTargets();

    /// Pictures from files that were in no frame for a while go from the chip, and come again when they are drawn.
    void ReleaseUnused();

    struct Statistics {
        int calls = 0, vertices = 0;
        int batches = 0, setPasses = 0; // calls for what was put together; changes of the shader or its values
    };
    /// Of the last frame.
    Statistics GetStatistics() const { return statistics; }
    /// How long the chip has worked on a frame, in seconds. It tells some frames later, and measures only for who asks.
    std::optional<double> TakeFrameTime();
    /// What all pictures take on the chip, in bytes; the screen's own does not count.
    std::size_t Memory() const;

private:
    class Textures;
    struct Gpu;
    void BeginLook();
    std::unique_ptr<Gpu> gpu;
    Statistics statistics;
};

} // namespace Engine
