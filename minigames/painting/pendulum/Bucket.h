#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "minigames/painting/pendulum/PaintFlow.h"

namespace QuonMinigames::Pendulum {

/// A bucket to choose: how it looks, how fast it turns while it paints, and what comes out where.
struct BucketPreset {
    struct Outlet {
        Base::Vector2 place; // on its bottom
        Brush brush;
        void Describe(Base::Fields& f) { FIELDS(f, place, brush); }
    };

    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    /// The template of any other model, which reaches the rope 12 above its bottom; none: a turned one with a handle.
    std::string bucket;
    std::shared_ptr<Engine::Material> material;
    Base::Color color;
    float rotation = 0; // degrees a second
    float paintFlowConsumptionPerSecond = 1;
    /// Its body as it would be turned on a lathe, from the spout over the outside and down again on the inside: radius
    /// and height.
    std::vector<Base::Vector2> outline{{0.25f, 0},     {0.45f, 0},    {0.45f, 0},     {0.6f, 1.1f},  {2.5f, 1.6f},
                                       {2.5f, 1.6f},   {2.62f, 2.6f}, {2.78f, 2.72f}, {2.66f, 2.9f}, {3.05f, 5.8f},
                                       {3.24f, 5.95f}, {3.1f, 6.15f}, {3.25f, 7.2f},  {3.5f, 7.4f},  {3.4f, 7.6f},
                                       {3.1f, 7.4f},   {2.9f, 5},     {2.4f, 1.9f},   {0, 1.9f}};
    /// The same for its paint: where that stands when it is nearly spent, and when it is full.
    Base::Vector2 emptySurface{2.3f, 2.2f}, filledSurface{2.95f, 6.4f};
    std::vector<Outlet> outlets;
    /// Templates: its shadow, and the paint in it.
    std::string shadowRef = "minigames/painting/BucketShadow", dyeSurface = "minigames/painting/BucketDye";

    void Describe(Base::Fields& f);
};

/// Lies on the canvases below a bucket: the higher that is, the nearer to what designers say of the top.
class BucketShadow final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::SpriteRenderer>;

    float bottomY = 0, bottomAlpha = 1, bottomScale = 1, topY = 1, topAlpha = 1, topScale = 1;
    float deltaPositionScale = 1; // of the bucket's way
    Base::Vector3 positionOffset, offsetByY;

    void Init(const std::vector<Canvas*>& canvases);
    void UpdateSelf(Base::Vector3 bucket);

    void Describe(Base::Fields& f) override;

private:
    float onSceneY = 0;
};

/// The paint in a bucket: it sinks while that pours, and its surface lags behind when the bucket swings.
class BucketDyeSurface final : public Engine::Component {
public:
    /// A point on a spring lags behind the bucket, and the paint leans towards it.
    float physicSurfaceInertia = 0.9f, physicDamper = 8;
    float physicSurfaceDeviationScale = 0.12f, physicSurfaceDeviationLimit = 0.3f;
    /// For buckets that are not round: its own surface, and the inner walls, whose shader gets the height up to which
    /// they are wet as "_ColorLevelY", when it is full and when it is empty.
    Engine::Ref<Engine::MeshRenderer> surface;
    std::vector<Engine::Ref<Engine::MeshRenderer>> bucketSides;
    float filledTracesY = 0, emptyTracesY = 0;

    /// It lasts for so many seconds.
    void Init(const BucketPreset& preset, float consumptionDuration);
    void UpdateSelf(bool isPainting, Base::Color color, float seconds);
    /// It is full again.
    void ResetSelf() { spendingTime = 0; }

    void Describe(Base::Fields& f) override;

private:
    /// The inner wall as far up as it has been wet, in the colour of the paint.
    void ShowTraces(float level, Base::Color color);

    Base::Vector2 SurfaceAt(float level) const { return Base::Mix(preset->emptySurface, preset->filledSurface, level); }

    const BucketPreset* preset = nullptr;
    float consumptionDuration = 1, spendingTime = 0;
    Engine::Ref<Engine::MeshRenderer> traces; // of a round one
    bool isRound = false;
    float tracesLevel = -1;
    Base::Vector3 physicsAnchorPosition, physicsAnchorSpeed;
};

/// A bucket at the end of the pendulum's rope, with the paint that falls out of it and the shadow below.
class Bucket final : public Engine::Component {
public:
    /// What has left it belongs to `studio`, which stands still.
    void Init(const BucketPreset& preset, const std::vector<Canvas*>& canvases,
              const std::shared_ptr<Engine::Sprite>& tail, Engine::SceneObject& studio);

    const BucketPreset& Preset() const { return *preset; }
    bool IsActive() const { return isActive; }
    void SetActive(bool value);
    /// One step.
    void UpdateSelf(bool isPainting, float particlesGravity, float seconds);
    /// Nothing is under way any more; with `resetDyeLevel` there is as much paint as in the beginning.
    void ResetBucket(bool resetDyeLevel);

protected:
    void LateUpdate() override;

private:
    /// Paint in the air: a stream that bends through what falls, or drops.
    struct Flow {
        PaintFlowEmitter emitter;
        Engine::Ref<Engine::SceneObject> outlet;
        Engine::Ref<Engine::MeshRenderer> stream;
        struct Drop {
            Engine::Ref<Engine::MeshRenderer> body;
            Engine::Ref<Engine::SpriteRenderer> shadow;  // where it will land
            const PaintFlowParticle* particle = nullptr; // none: it waits for the next one
        };
        std::vector<Drop> drops;
        std::shared_ptr<Engine::ParticleEffect> spatter; // where they come down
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
