#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "minigames/painting/pendulum/PaintFlow.h"

namespace QuonMinigames::Pendulum {

/// Bucket that the player can choose: its look, its rotation while it paints, and what flows out of it.
struct BucketPreset {
    struct Outlet {
        Base::Vector2 place; // on its bottom
        Brush brush;
        void Describe(Base::Fields& f) { FIELDS(f, place, brush); }
    };

    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    /// Template of the bucket's model. The rope is fixed 12 units above its bottom. Empty = a round bucket with a
    /// handle, made of the fields below.
    std::string bucket;
    std::shared_ptr<Engine::Material> material;
    Base::Color color;
    float rotation = 0; // degrees per second
    float paintFlowConsumptionPerSecond = 1;
    /// Outline of a round bucket, as on a lathe: radius and height, from the spout up on the outside, and down on the
    /// inside.
    std::vector<Base::Vector2> outline{{0.25f, 0},     {0.45f, 0},    {0.45f, 0},     {0.6f, 1.1f},  {2.5f, 1.6f},
                                       {2.5f, 1.6f},   {2.62f, 2.6f}, {2.78f, 2.72f}, {2.66f, 2.9f}, {3.05f, 5.8f},
                                       {3.24f, 5.95f}, {3.1f, 6.15f}, {3.25f, 7.2f},  {3.5f, 7.4f},  {3.4f, 7.6f},
                                       {3.1f, 7.4f},   {2.9f, 5},     {2.4f, 1.9f},   {0, 1.9f}};
    /// Radius and height of the paint's surface, when the bucket is nearly empty and when it is full.
    Base::Vector2 emptySurface{2.3f, 2.2f}, filledSurface{2.95f, 6.4f};
    std::vector<Outlet> outlets;
    /// Templates for the bucket's shadow, and for the paint in it.
    std::string shadowRef = "minigames/painting/BucketShadow", dyeSurface = "minigames/painting/BucketDye";

    void Describe(Base::Fields& f);
};

/// Shadow of a bucket on the canvases. Its look changes with the bucket's height, from the `bottom` values to the `top`
/// values.
class BucketShadow final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::SpriteRenderer>;

    float bottomY = 0, bottomAlpha = 1, bottomScale = 1, topY = 1, topAlpha = 1, topScale = 1;
    float deltaPositionScale = 1; // factor for the bucket's position
    Base::Vector3 positionOffset, offsetByY;

    void Init(const std::vector<Canvas*>& canvases);
    void UpdateSelf(Base::Vector3 bucket);

    void Describe(Base::Fields& f) override;

private:
    float onSceneY = 0;
};

/// Paint in a bucket: it sinks while it is poured out, and its surface leans when the bucket swings.
class BucketDyeSurface final : public Engine::Component {
public:
    /// A point follows the bucket as if on a spring, and the paint leans towards it.
    float physicSurfaceInertia = 0.9f, physicDamper = 8;
    float physicSurfaceDeviationScale = 0.12f, physicSurfaceDeviationLimit = 0.3f;
    /// For buckets that are not round: the surface of the paint, and the inner walls. Their shader gets the height up
    /// to which the walls are wet as "_ColorLevelY".
    Engine::Ref<Engine::MeshRenderer> surface;
    std::vector<Engine::Ref<Engine::MeshRenderer>> bucketSides;
    float filledTracesY = 0, emptyTracesY = 0;

    /// The paint lasts for `consumptionDuration` seconds.
    void Init(const BucketPreset& preset, float consumptionDuration);
    void UpdateSelf(bool isPainting, Base::Color color, float seconds);
    /// Fills the bucket again.
    void ResetSelf() { spendingTime = 0; }

    void Describe(Base::Fields& f) override;

private:
    /// Shows the paint on the inner wall, from the current level up to the highest one.
    void ShowTraces(float level, Base::Color color);

    Base::Vector2 SurfaceAt(float level) const { return Base::Mix(preset->emptySurface, preset->filledSurface, level); }

    const BucketPreset* preset = nullptr;
    float consumptionDuration = 1, spendingTime = 0;
    Engine::Ref<Engine::MeshRenderer> traces; // of a round bucket
    bool isRound = false;
    float tracesLevel = -1;
    Base::Vector3 physicsAnchorPosition, physicsAnchorSpeed;
};

/// Bucket at the end of the pendulum's rope, with its shadow and the paint that falls out of it.
class Bucket final : public Engine::Component {
public:
    /// Shadow and falling paint belong to `studio`, as they don't move with the bucket.
    void Init(const BucketPreset& preset, const std::vector<Canvas*>& canvases,
              const std::shared_ptr<Engine::Sprite>& tail, Engine::SceneObject& studio);

    const BucketPreset& Preset() const { return *preset; }
    bool IsActive() const { return isActive; }
    void SetActive(bool value);
    /// Must be called once per step of the pendulum.
    void UpdateSelf(bool isPainting, float particlesGravity, float seconds);
    /// Removes falling paint. With `resetDyeLevel` the bucket is full again.
    void ResetBucket(bool resetDyeLevel);

protected:
    void LateUpdate() override;

private:
    /// Paint that falls out of one outlet: a stream, or drops.
    struct Flow {
        PaintFlowEmitter emitter;
        Engine::Ref<Engine::SceneObject> outlet;
        Engine::Ref<Engine::MeshRenderer> stream;
        struct Drop {
            Engine::Ref<Engine::MeshRenderer> body;
            Engine::Ref<Engine::SpriteRenderer> shadow;  // where it will land
            const PaintFlowParticle* particle = nullptr; // null = free for the next drop
        };
        std::vector<Drop> drops;
        std::shared_ptr<Engine::ParticleEffect> spatter; // effect where a drop lands
    };
    void MakeBody() const;
    static void Spatter(const Flow& flow);
    static Flow::Drop NewDrop(Engine::SceneObject& parent, const Brush& brush);
    void ShowStream(const Flow& flow) const;
    void ShowDrops(Flow& flow);
    static Flow::Drop& DropFor(Flow& flow, const PaintFlowParticle& particle);

    const BucketPreset* preset = nullptr;
    Engine::Ref<Engine::SceneObject> modelRoot;
    Engine::Ref<BucketShadow> shadow;
    Engine::Ref<BucketDyeSurface> dye;
    std::vector<Flow> flows;
    bool isActive = true;
};

} // namespace QuonMinigames::Pendulum
