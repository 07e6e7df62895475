#pragma once

#include "minigames/painting/pendulum/Brush.h"

#include <deque>

namespace QuonMinigames::Pendulum {

/// Small amount of falling paint. It is known from the beginning where it will land.
struct PaintFlowParticle {
    Base::Vector3 position, speed;
    Engine::Ray movingRay;
    Canvas* canvas = nullptr;   // null = it misses all canvases
    Base::Vector3 landingPoint; // in the world
    Base::Vector3 floorPoint;   // where it would meet the floor
    Base::Vector3 binormal;     // across the painted line; known when the next particle has left
    float u = 0, emissionTime = 0;
    int blotIndex = -1;     // -1 = part of a line
    int index = 0;          // within its line
    int startFlowIndex = 0; // number of particles before it since the bucket began to pour
    int tailIndex = 0;      // counted from the end of its flow, 1 = the last one; 0 = not a part of the tail
    bool hasLanded = false;
};

/// Lets paint fall from an outlet of a bucket, and draws it on the canvases below.
class PaintFlowEmitter {
public:
    PaintFlowEmitter(const Brush& brush, std::vector<Canvas*> canvases,
                     const std::shared_ptr<Engine::Sprite>& tail = {})
        : brush(brush, tail), canvases(std::move(canvases)) {}

    /// Must be called once per step, with the current position of the outlet.
    void UpdateSelf(bool isPainting, Base::Vector3 outlet, float particlesGravity, float seconds);
    /// Removes all falling paint.
    void ResetEmitter();

    const DrawingBrush& TheBrush() const { return brush; }
    /// Returns the falling paint in the order in which it has left the outlet. The first particles may have landed.
    const std::deque<PaintFlowParticle>& Particles() const { return particles; }
    /// Drops that have landed in this step.
    const std::vector<PaintFlowParticle>& LandedDrops() const { return landedDrops; }
    float EmissionTime() const { return emissionTime; }
    bool IsDrawing() const { return isDrawing; }

private:
    void Emit(Base::Vector3 outlet, Base::Vector3 speed);
    /// Sets the direction across the line at a particle, from the directions of the line before and after it.
    void CalculateCrossingBinormal(std::size_t index);
    void MarkTail();
    void Land(std::size_t index);
    /// Whether a piece of a line is made longer at its start or its end, because it leaves the canvas there.
    enum class Beyond { None, Start, End };
    void PaintLine(std::size_t index, Canvas& canvas, DrawingBrush::End from, DrawingBrush::End to,
                   Beyond beyond = Beyond::None);

    DrawingBrush brush;
    const std::vector<Canvas*> canvases;
    std::deque<PaintFlowParticle> particles;
    std::vector<PaintFlowParticle> landedDrops;
    Base::Vector3 prevPosition;
    float emissionTime = 0;
    int emissionEnabled = -3; // grows with each step in which the bucket pours; paint only flows from 1 on
    int particlesCounter = 0, lastFlowEmittedParticles = 0;
    bool isDrawing = false;
};

} // namespace QuonMinigames::Pendulum
