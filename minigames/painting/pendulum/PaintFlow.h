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
    Base::Vector3 binormal;     // across the line that is painted, once the next one has left
    float u = 0, emissionTime = 0;
    int blotIndex = -1; // -1: part of a line
    int index = 0;      // in its flow
    int tailIndex = 0;  // from the end of that, 1 for the last one; 0: it does not belong to the tail
    bool isFirst = false, hasTouched = false;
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
    /// Where drops have come down in this step.
    const std::vector<Base::Vector3>& LandedDrops() const { return landedDrops; }
    float EmissionTime() const { return emissionTime; }
    bool IsDrawing() const { return isDrawing; }

private:
    void Emit(Base::Vector3 outlet, Base::Vector3 speed);
    void MarkTail();
    void PaintLine(const PaintFlowParticle& from, const PaintFlowParticle& to);
    void Land(PaintFlowParticle& particle, std::size_t index);

    DrawingBrush brush;
    const std::vector<Canvas*> canvases;
    std::deque<PaintFlowParticle> particles;
    std::vector<Base::Vector3> landedDrops;
    Base::Vector3 prevPosition;
    float emissionTime = 0;
    int emissionPause = 0, emittedParticles = 0; // steps still to wait; particles of this flow
    bool isDrawing = false;
};

} // namespace QuonMinigames::Pendulum
