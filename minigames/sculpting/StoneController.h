#pragma once

#include "base/Random.h"
#include "engine/drawing/Mesh.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/ComponentClass.h"
#include "minigames/framework/Touching.h"
#include "minigames/sculpting/SculptingAssets.h"

namespace QuonMinigames::DigIt {

/// The stone around the figure. Blows knock pieces off it, one band after the other; they fly away and are gone.
class StoneController final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    void Init(StoneConfig stone, const MinigameGameplaySettings& settings, std::size_t stageCount);
    void SetMaterial(const SculptureMaterialAsset& asset);
    const StoneConfig& Stone() const { return *stone; }

    /// A blow at what a ray in the world meets, or at a point of the world. Answers whether anything came off.
    bool KickTheStone(const Engine::Ray& ray, float tapRadius);
    bool KickTheStone(Base::Vector3 point, float tapRadius);

    /// Takes a piece out, and all that nothing holds without it. Answers which, that one first. For who tries out how a
    /// stone is broken; blows of the player leave what hangs in the air.
    std::vector<int> CutPiece(int piece);

    /// In the world, on the nearest piece that has to go now and can be hit from there; none when there is none.
    std::optional<Base::Vector3> PlaceToKick(Base::Vector3 eye) const;

    /// -1 when nothing is left to do.
    int CurrentSculptingStageIndex() const { return stage; }
    /// The share of its pieces that has gone.
    float GetCurrentSculptingStageProgress() const;
    /// What is left of the stage falls, and the next one begins.
    void CompleteCurrentSculptingStage();
    /// Everything leaves at once from now on.
    void SkipGameplay() { isSkipped = true; }
    /// As if it had never been there.
    void RemoveAll();

    void Describe(Base::Fields& f) override { FIELDS(f, stoneBrokeFX); }

protected:
    void Update() override;

private:
    /// Where a ray in the world meets it, in its own space.
    std::optional<Base::Vector3> PointOf(const Engine::Ray& ray) const;
    /// They leave little by little, thrown by a blow at this place in the stone.
    void CutPieces(std::vector<int> pieces, Base::Vector3 explosionCenter);
    void ReleasePieces();
    /// What lies on the table turns with it; what falls beside it is gone.
    void MovePieces(float seconds, float turned);
    /// Solid ones bounce off each other, and off what still stands.
    void PushApart();
    void RegenerateMesh();

    Engine::Ref<Engine::ParticleEffect> stoneBrokeFX;

    std::optional<StoneConfig> stone;
    const MinigameGameplaySettings* settings = nullptr;
    int stageCount = 0, stage = 0;
    bool isSkipped = false;
    int frameCount = 0; // with pieces that wait
    float lastAngle = 0;

    struct StonePiece {
        Engine::Ref<Engine::SceneObject> object;
        Base::Vector3 speed, axis, explosionCenter; // of the blow, in the stone's own space
        float age = Waiting;
        float radius = 0.05f, mass = 1;
        bool isSolid = true; // for the table and the others
    };
    static constexpr float Waiting = -1; // knocked off, but still in its place
    /// Away from the centre of a blow, and the faster the lighter it is.
    void Throw(StonePiece& piece, Base::Vector3 explosionCenter) const;
    std::vector<StonePiece> brokenPieces;
    std::vector<Ball> standing; // what still stands, in its own space
    Base::Random random{7};
};

} // namespace QuonMinigames::DigIt
