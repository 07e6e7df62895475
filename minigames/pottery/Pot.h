#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/drawing/View.h"
#include "engine/motion/Tween.h"
#include "engine/scene/ComponentClass.h"
#include "minigames/pottery/CylinderConstructorVariant.h"
#include "minigames/pottery/PaintLayer.h"
#include "minigames/pottery/PotterAssets.h"

namespace QuonMinigames::Potter {

/// How a piece changes its glaze: it grows anew out of the wheel while the last one is swept away, or it stays where it
/// is and the glaze comes down over it.
enum class PreviewChangeType : std::uint8_t { Blendshape, Shader };
ENUM_NAMES(PreviewChangeType, Blendshape, Shader);

/// What turns on the wheel, from the lump of clay to the finished piece: its shape, its surface and what is painted on
/// it.
class Pot final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    void Init(const MinigameGameplaySettings& settings, MeshType meshType, TurningObjectParameters shape);

    TurningObjectParameters& Shape() { return *shape; }
    const TurningObjectParameters& Shape() const { return *shape; }

    /// From 0 to 1 by seconds: how a new surface comes down over the last one. Wood has its own way.
    Base::Curve showingCurve = Base::Curve::EaseInOut({0, 0}, {0.9f, 1}), turningCurve = showingCurve;

    float previewSpeed = 1;
    PreviewChangeType previewChangeType = PreviewChangeType::Shader;

    /// At once, or from top to bottom over what is still to be seen below; of several, each on its own way. The space
    /// of its mesh begins there; none: where it does now.
    void SetMaterial(const FinalPotMaterialAsset& asset, bool immediately = true, std::optional<float> newUvStart = {});
    /// The last one, wherever it is on its way.
    void ShowLastMaterial();

    /// What is painted on it, in the space of its mesh. It has to be told where that space begins, and whether bands
    /// cover strokes, as they do when they come later.
    void SetPaint(const Paintings& layers, float newUvStart, bool areBandsOnTop = false);
    /// From the light marks of hot iron (0) to what stays of them.
    void SetBurningProgress(float share);
    /// As in the kiln, or beside a lamp.
    void SetGlow(Base::Color color);
    Base::Color Glow() const;

    void Describe(Base::Fields& f) override { FIELDS(f, showingCurve, turningCurve); }

    /// Of the outer wall.
    float RadiusAt(float height) const;
    /// Of the room inside.
    float InnerRadiusAt(float height) const;
    /// Where it is smooth.
    float WallWidth() const { return meshType == MeshType::Turning ? 0 : settings->potWallWidth; }

    /// Where a ray from the outside meets it, or comes so near.
    struct Spot {
        float height, around; // in units; in turns from its seam
    };
    std::optional<Spot> Hit(const Engine::Ray& ray, float beside = 0) const;

protected:
    void LateUpdate() override;

private:
    Engine::MeshRenderer& Body() const;
    void Build(float newUvStart, Engine::Mesh& mesh) const;
    void Rebuild();
    /// What is seen now stays behind and goes from top to bottom, while the piece itself grows.
    void Regrow();

    const MinigameGameplaySettings* settings = nullptr;
    MeshType meshType = MeshType::Classic;
    std::optional<TurningObjectParameters> shape;
    int shownVersion = 0;
    float uvStart = 0;

    /// A surface on its way down over those before it.
    struct Coat {
        Engine::Ref<Engine::MeshRenderer> body;
        FinalPotMaterialAsset asset;
        float uvStart, time = 0;
    };
    const Base::Curve& SweepCurve(const FinalPotMaterialAsset& asset) const;
    void AddCoat(const FinalPotMaterialAsset& asset, float coatUvStart);
    void ShowCoats();

    std::vector<Coat> coats; // the newest is the last one
    std::vector<Engine::Ref<Engine::SceneObject>> leaving; // what the piece was before it grew anew
    Engine::Tween growth;
};

} // namespace QuonMinigames::Potter
