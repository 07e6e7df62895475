#pragma once

#include "base/Random.h"
#include "engine/drawing/Mesh.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/ComponentClass.h"
#include "minigames/framework/Touching.h"
#include "minigames/sculpting/SculptingAssets.h"

namespace QuonMinigames::DigIt {

/// Stone around the figure. Blows break pieces off, one stage after the other; the pieces fly away and disappear.
class StoneController final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    void Init(StoneConfig stone, const MinigameGameplaySettings& settings, std::size_t stageCount);
    void SetMaterial(const SculptureMaterialAsset& asset);
    const StoneConfig& Stone() const { return *stone; }

    /// Breaks off the pieces of the current stage within `tapRadius`, around the place that a ray hits, or a point.
    /// Both are in the world. Returns false if there is no such piece.
    bool KickTheStone(const Engine::Ray& ray, float tapRadius);
    bool KickTheStone(Base::Vector3 point, float tapRadius);

    /// Removes a piece, and all others that it has held. Returns all of them, `piece` first. For tools; after a blow of
    /// the player, pieces without support stay in the air.
    std::vector<int> CutPiece(int piece);

    /// Returns the position, in the world, of the nearest piece of this stage that a blow from `eye` can hit; none if
    /// there is none.
    std::optional<Base::Vector3> PointToKick(Base::Vector3 eye) const;

    /// -1 = all stages are done.
    int CurrentSculptingStageIndex() const { return stage; }
    /// Returns which fraction of the stage's pieces is gone.
    float GetCurrentSculptingStageProgress() const;
    /// Breaks off the rest of the stage, and begins the next one.
    void CompleteCurrentSculptingStage();
    /// From now on, broken pieces leave the stone all at once.
    void SkipGameplay() { isSkipped = true; }
    /// Removes the whole stone without any effects.
    void RemoveAll();

    void Describe(Base::Fields& f) override { FIELDS(f, stoneBrokeFX); }

protected:
    void Update() override;

private:
    /// Returns where a ray in the world hits the stone, in the stone's space.
    std::optional<Base::Vector3> HitPoint(const Engine::Ray& ray) const;
    /// Breaks pieces off, which then leave the stone little by little. `explosionCenter`: the blow that throws them, in
    /// the stone's space.
    void CutPieces(std::vector<int> pieces, Base::Vector3 explosionCenter);
    void ReleasePieces();
    /// Moves the broken pieces. Those on the table turn with it, by `tableRotation` degrees.
    void MovePieces(float seconds, float tableRotation);
    /// Lets solid pieces bounce off each other, and off the remaining stone.
    void PushApart();
    void RegenerateMesh();

    Engine::Ref<Engine::ParticleEffect> stoneBrokeFX;

    std::optional<StoneConfig> stone;
    const MinigameGameplaySettings* settings = nullptr;
    int stageCount = 0, stage = 0;
    bool isSkipped = false;
    int frameCount = 0; // only counts while pieces are waiting
    float lastAngle = 0;

    struct StonePiece {
        Engine::Ref<Engine::SceneObject> object;
        Base::Vector3 speed, axis, explosionCenter; // the last one in the stone's space
        float age = Waiting;
        float radius = 0.05f, mass = 1;
        bool isSolid = true; // collides with the table and other pieces
    };
    static constexpr float Waiting = -1; // broken off, but still in its place
    /// Accelerates a piece away from the centre of a blow; light pieces become faster.
    void Throw(StonePiece& piece, Base::Vector3 explosionCenter) const;
    std::vector<StonePiece> brokenPieces;
    std::vector<Ball> remainingBalls; // remaining pieces, in the stone's space
    Base::Random random{7};
};

} // namespace QuonMinigames::DigIt
