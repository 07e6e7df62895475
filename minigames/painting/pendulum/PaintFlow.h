#pragma once

#include "minigames/painting/pendulum/Brush.h"

#include <deque>

namespace QuonMinigames::Pendulum {

/// A little paint on its way down. Where it will land is known when it leaves the bucket.
struct PaintFlowParticle {
    Base::Vector3 position, speed;
    Engine::Ray movingRay;
    Canvas* canvas = nullptr;   // none: it falls beside all of them
    Base::Vector3 landingPoint; // in the world
    Base::Vector3 floorPoint;   // where it would meet the floor
    Base::Vector3 binormal;     // across the line that is painted, once the next one has left
    float u = 0, emissionTime = 0;
    int blotIndex = -1;     // -1: part of a line
    int index = 0;          // in its line
    int startFlowIndex = 0; // how many have left before it since the bucket began to pour
    int tailIndex = 0;      // from the end of its flow, 1 for the last one; 0: it does not belong to the tail
    bool hasTouched = false;
};

/// Lets paint flow out of a bucket, and onto whatever is below.
class PaintFlowEmitter {
public:
    PaintFlowEmitter(const Brush& brush, std::vector<Canvas*> canvases,
                     const std::shared_ptr<Engine::Sprite>& tail = {})
        : brush(brush, tail), canvases(std::move(canvases)) {}

    /// One step, with the outlet here.
    void UpdateSelf(bool isPainting, Base::Vector3 outlet, float particlesGravity, float seconds);
    /// What is under way does not arrive.
    void ResetEmitter();

    const DrawingBrush& TheBrush() const { return brush; }
    /// In the order in which they have left. Those at the beginning may have landed.
    const std::deque<PaintFlowParticle>& Particles() const { return particles; }
    /// That have come down in this step.
    const std::vector<PaintFlowParticle>& LandedDrops() const { return landedDrops; }
    float EmissionTime() const { return emissionTime; }
    bool IsDrawing() const { return isDrawing; }

private:
    void Emit(Base::Vector3 outlet, Base::Vector3 speed);
    /// Across the middle between the ways to and from it.
    void CalculateCrossingBinormal(std::size_t index);
    void MarkTail();
    void Land(std::size_t index);
    /// A piece of the line up to a particle, which goes on beyond one of its ends where that is cut off.
    enum class Beyond { None, Start, End };
    void PaintLine(std::size_t index, Canvas& canvas, DrawingBrush::End from, DrawingBrush::End to,
                   Beyond beyond = Beyond::None);

    DrawingBrush brush;
    const std::vector<Canvas*> canvases;
    std::deque<PaintFlowParticle> particles;
    std::vector<PaintFlowParticle> landedDrops;
    Base::Vector3 prevPosition;
    float emissionTime = 0;
    int emissionEnabled = -3; // steps since the flow has begun; up to 0 it waits
    int particlesCounter = 0, lastFlowEmittedParticles = 0;
    bool isDrawing = false;
};

} // namespace QuonMinigames::Pendulum
