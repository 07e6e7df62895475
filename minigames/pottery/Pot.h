#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/drawing/View.h"
#include "engine/motion/Tween.h"
#include "engine/scene/ComponentClass.h"
#include "minigames/pottery/CylinderConstructorVariant.h"
#include "minigames/pottery/PaintLayer.h"
#include "minigames/pottery/PotterAssets.h"

namespace QuonMinigames::Potter {

/// Animation of a new glaze. Blendshape: the piece grows anew out of the wheel, while a copy with the old glaze
/// disappears. Shader: the new glaze runs down over the piece.
enum class PreviewChangeType : std::uint8_t { Blendshape, Shader };
ENUM_NAMES(PreviewChangeType, Blendshape, Shader);

/// Body of the piece on the wheel: shows its shape, its surface and its paint.
class Pot final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    void Init(const MinigameGameplaySettings& settings, MeshType meshType, TurningObjectParameters shape);

    TurningObjectParameters& Shape() { return *shape; }
    const TurningObjectParameters& Shape() const { return *shape; }

    /// How a new surface runs down over the old one: progress over seconds. `turningCurve` is for wood.
    Base::Curve showingCurve = Base::Curve::EaseInOut({0, 0}, {0.9f, 1}), turningCurve = showingCurve;

    float previewSpeed = 1;
    PreviewChangeType previewChangeType = PreviewChangeType::Shader;

    /// Changes the surface, at once or with the animation of `previewChangeType`. A call during an animation starts
    /// another one on top. `newUvStart` is the texture coordinate v at the foot of the piece; none = unchanged.
    void SetMaterial(const FinalPotMaterialAsset& asset, bool immediately = true, std::optional<float> newUvStart = {});
    /// Ends all animations of SetMaterial(): the newest surface is there at once.
    void CompleteMaterialChange();

    /// Shows these layers of paint. `newUvStart` is the texture coordinate v at the foot of the piece. `areBandsOnTop`:
    /// painted bands cover the strokes of the brush, not the other way round.
    void SetPaint(const Paintings& layers, float newUvStart, bool areBandsOnTop = false);
    /// Look of burnt marks: 0 = fresh and glowing, 1 = dark.
    void SetBurningProgress(float progress);
    /// Lets the piece glow, as in the kiln or beside a lamp. Alpha is the fraction of its own colour that the glow
    /// replaces.
    void SetGlow(Base::Color color);
    Base::Color Glow() const;

    void Describe(Base::Fields& f) override { FIELDS(f, showingCurve, turningCurve); }

    /// Returns the radius of the outer wall.
    float RadiusAt(float height) const;
    /// Returns the radius of the inner wall.
    float InnerRadiusAt(float height) const;
    /// Half the thickness of a smooth wall; 0 for wood.
    float WallWidth() const { return meshType == MeshType::Turning ? 0 : settings->potWallWidth; }

    /// Point on the outer wall.
    struct Spot {
        float height, around; // above the foot; in turns from the seam, 0 to 1
    };
    /// Returns the point where a ray hits the piece; none if the ray misses it by more than `tolerance`.
    std::optional<Spot> Hit(const Engine::Ray& ray, float tolerance = 0) const;

protected:
    void LateUpdate() override;

private:
    Engine::MeshRenderer& Body() const;
    void Build(float newUvStart, Engine::Mesh& mesh) const;
    void Rebuild();
    /// Starts the animation PreviewChangeType::Blendshape.
    void Regrow();

    const MinigameGameplaySettings* settings = nullptr;
    MeshType meshType = MeshType::Classic;
    std::optional<TurningObjectParameters> shape;
    int shownVersion = 0;
    float uvStart = 0;

    /// Surface that is still running down over the previous one.
    struct Coat {
        Engine::Ref<Engine::MeshRenderer> body;
        FinalPotMaterialAsset asset;
        float uvStart, time = 0;
    };
    const Base::Curve& SweepCurve(const FinalPotMaterialAsset& asset) const;
    void AddCoat(const FinalPotMaterialAsset& asset, float coatUvStart);
    void ShowCoats();

    std::vector<Coat> coats;                                   // the newest is last
    std::vector<Engine::Ref<Engine::SceneObject>> oldSurfaces; // copies with old surfaces, which disappear
    Engine::Tween growth;
};

} // namespace QuonMinigames::Potter
