/*
 * Prepares a sculpture's stone ahead of play, hands each run its own copy, and rebuilds a finished
 * figure from the player's choices. Loaded() completes the stages and starts MakeStone() in the
 * background through MakeAhead(); Stone() and TakeRunData() both read that result, which
 * ReleasePrepared() discards. The prepared stone stays untouched, because runs change their data.
 * The looks are written into materials whose shader reads one set of values for the surface and
 * another for broken parts.
 */
#include "minigames/sculpting/SculptingAssets.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/Scenes.h"
#include "minigames/framework/MadeAhead.h"
#include "minigames/sculpting/MainSculptureObject.h"

#include <algorithm>

namespace QuonMinigames::DigIt {

void DecorAsset::Describe(Base::Fields& f) {
    FIELDS(f, id, icon, figure, glossiness, showDecorAnimationClip, hideDecorAnimationClip, sculptureObjectExemplar);
}

void StoneLook::Describe(Base::Fields& f) { FIELDS(f, color, veinColor, veins, glossiness); }

// StoneLook's version is hidden by this one, so it has to be called explicitly, or the colours and
// veins would be left out.
void SculptureMaterialAsset::Describe(Base::Fields& f) {
    StoneLook::Describe(f);
    FIELDS(f, id, icon, stoneMaterialOuter, stoneMaterialInner, abstractSculptureObjectMaterial);
}

// Fills both sets of the material: the finished look as its surface, the unpolished look as its
// broken parts. Without a look for the unpolished figure, both sets are equal.
void SculptureMaterialAsset::ApplyToFigure(Engine::Material& material) const {
    ApplyTo(material);
    (abstractSculptureObjectMaterial ? *abstractSculptureObjectMaterial : *this).ApplyTo(material, true);
}

void StoneLook::ApplyTo(Engine::Material& material, bool isBroken) const {
    material.SetColor(isBroken ? "_BrokenColor" : "_Color", color);
    material.SetColor(isBroken ? "_BrokenVeinColor" : "_VeinColor", veinColor);
    material.SetVector(isBroken ? "_BrokenLook" : "_Look", {veins, glossiness});
}

namespace {

/// Noise texture for the "Stone" shader, which needs three dimensions: red is random, green has the red value of the
/// next layer, which is the same texture at an offset.
struct Noise {
    static constexpr int side = 256;
    std::shared_ptr<Engine::Texture> texture = std::make_shared<Engine::Texture>(side, side);

    Noise() {
        texture->repeats = true;
        auto pixels = texture->ChangePixels();
        Base::Random random(11);
        // All red values must exist before the next loop, which reads them from other pixels to
        // fill green. The fixed seed gives the same texture each time.
        for (std::size_t i = 0; i < pixels.size(); i += 4) pixels[i] = std::uint8_t(random.Integer(0, 256));
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) {
                const std::size_t index = std::size_t(y * side + x) * 4;
                // The remainders wrap the offset around the edges, so the layers also join where
                // the texture repeats. Example: x = 250, y = 250 takes the red value of column 31,
                // row 11.
                pixels[index + 1] = pixels[std::size_t((y + 17) % side * side + (x + 37) % side) * 4];
                pixels[index + 3] = 255;
            }
    }
};

} // namespace

std::shared_ptr<Engine::Material> StoneLook::NewMaterial() {
    auto material = std::make_shared<Engine::Material>("Stone");
    material->SetTexture("_NoiseTex", Engine::App().The<Noise>().texture);
    return material;
}

void MinigameGameplaySettings::Describe(Base::Fields& f) {
    FIELDS(f, tapRadius, maxClickTime, maxViewportDeltaToMove, forceBrokePieces, explosionUpwards, piecedRigidbodyDrag,
           brokePiecesScaleOverLifetime, PieceKickInOneFrame, KickPerFrame, polishingBrushRadius, polishingBrushDeepOut,
           polishingBrushDeepIn, abstractMeshBrushRadiusMultiplier, polishingBrushRadiusMultiplier, paintingIntencity,
           timeToFinishPolishingState, cursorSpeed, angleDeltaToPlayRotSound, skipTapRadius, skipTapInterval,
           skipTapMaxCount, ColliderEnableChance, minSkipTapDistance, finalAnimationClip,
           targetObjectRotationAngleCurve);
}

void MinigameEnvironment::Describe(Base::Fields& f) {
    QuonMinigames::MinigameEnvironment::Describe(f);
    FIELDS(f, figure, stone, stoneConfig, sculptingStages, polishingStages, sculptureMaterials, paintingMaterials,
           startMaterial, AppearCurve, DisappearCurve, transitionSpeed, stateRotationSettings,
           positionGameplayObjectOnScene, scaleGameplayObjectOnScene, decorationAssets, machine, polishingRotor,
           resultAngle, decorCameraPosition, wowEffectObjectRoot, occlusionShadowTemplate, customGameplaySettings,
           defaultMaterialIndex, isMaterialChooseGameplayStateSkippable, isSculptingGameplayStateSkippable,
           isPolishingGameplayStateSkippable, isPaintGameplayStateSkippable, isDecorGameplayStateSkippable);
}

// Copies the stone, so that a run can break it without changing the one that Stone() returns.
static MinigameEnvironment::RunData RunDataOf(const StoneConfig& stone) {
    return {stone, MainSculptureObject::CornersOf(stone.abstractSculpture, stone.Height())};
}

void MinigameEnvironment::Loaded() {
    // MakeStone() relies on at least one stage: with no polishing stage, its last index would be
    // -1, and the whole figure would count as out of reach.
    for (auto* stages : {&sculptingStages, &polishingStages})
        if (stages->empty()) stages->emplace_back(); // a single stage for everything
    // Has to come before MakeAhead(), which does nothing while an earlier result is still there.
    ReleasePrepared();
    MakeAhead();
}

// References from Stone() must not be kept beyond this call. The next call of GetMade() begins the
// work anew.
void MinigameEnvironment::ReleasePrepared() const {
    made = {}; // must come first: waits for MakeAhead(), which uses the figures
    if (figure) figure->ForgetSurface();
    for (const DecorAsset& decor : decorationAssets)
        if (decor.figure) decor.figure->ForgetSurface();
}

void MinigameEnvironment::MakeAhead() const {
    // Can be called repeatedly, since only the first call begins the work. Without any figure
    // there is nothing to make; Check() reports that case.
    if (made.HasBegun() || (!figure && !IsFigureModelled())) return;
    if (figure) figure->BeginSurface();
    // The task reads the fields of this object from the background, so they must not change until
    // it is done.
    made = PrepareInBackground([this] {
        Made ready{MakeStone(), {}};
        ready.prepared = RunDataOf(ready.stone);
        return ready;
    });
}

// The first call moves the prepared data out and leaves none behind, so no two runs share them.
// Later calls make a fresh copy from Stone().
MinigameEnvironment::RunData MinigameEnvironment::TakeRunData() const {
    auto& prepared = GetMade().prepared;
    return prepared ? *std::exchange(prepared, std::nullopt) : RunDataOf(Stone());
}

// Combines up to three sources: the modelled or generated stone, the detailed figure, and the
// stages, whose indices become the groups of the vertices.
StoneConfig MinigameEnvironment::MakeStone() const {
    StoneConfig result;
    if (stoneConfig) {
        result = *stoneConfig;
    } else {
        std::vector<float> heights;
        for (const auto& stage : sculptingStages) heights.push_back(stage.FromHeight);
        std::vector<Base::Vector3> points;
        // The figure can't be null here: without a modelled stone, MakeAhead() only goes on if
        // there is one. Every fifth vertex is enough for the outline, so 5000 vertices give 1000
        // points.
        const auto& corners = figure->Surface().Vertices();
        for (std::size_t i = 0; i < corners.size(); i += 5) points.push_back(corners[i].position);
        result = StoneConfig(points, stone, heights);
    }
    if (figure) {
        std::vector<float> angles;
        for (const auto& stage : polishingStages) angles.push_back(stage.RotationSettings.FixedAngle);
        // The figure from the modelled stone is kept as the shell, because the exchange replaces
        // it in the result. Its rough surface and its groups are then carried over to the detailed
        // figure.
        const SculptureConfigPiece shell = std::exchange(result.abstractSculpture, {*figure, angles});
        if (IsFigureModelled()) result.abstractSculpture.AdoptSurface(shell);
    }
    // Translates a group of the model into the index of a stage; the first match wins. Example:
    // with GroupId 3 for stage 0 and none for stage 1, group 3 becomes 0, group 1 stays 1, and
    // group 5 becomes 1. A vertex out of reach keeps its -1, unless a stage names that group.
    const auto stageOf = [this, lastStage = static_cast<int>(polishingStages.size()) - 1](int group) {
        for (int i = 0; i <= lastStage; ++i)
            if (polishingStages[std::size_t(i)].GroupId.value_or(i) == group) return i;
        return std::min(group, lastStage); // the model may have more groups than there are stages
    };
    for (auto& corner : result.abstractSculpture.corners) corner.group = stageOf(corner.group);
    for (std::size_t i = 0; i < sculptingStages.size(); ++i)
        if (sculptingStages[i].Region) result.SetGroup(*sculptingStages[i].Region, static_cast<int>(i));
    // Regions come after the translation, which would otherwise take their stage indices for
    // groups of the model. Where regions overlap, the later stage wins.
    for (std::size_t i = 0; i < polishingStages.size(); ++i)
        if (polishingStages[i].Region)
            result.abstractSculpture.SetGroup(*polishingStages[i].Region, static_cast<int>(i));
    return result;
}

void MinigameConfig::Describe(Base::Fields& f) {
    QuonMinigames::MinigameConfig::Describe(f);
    // Described straight into `f`, so the settings of the table stand among the config's own
    // fields.
    table.Describe(f);
    FIELDS(f, defaultMinigameGameplaySettings, stoneSelectSounds, faucetSelectSounds, stoneKickSounds,
           tableRotateSounds, tableRotateShortSounds, additionalFinishDelayTime, changeOutAnimationClip,
           changeInAnimationClip);
}

// Returns null if the environment or the data belong to another kind of minigame. Otherwise the
// new root holds the sculpture, fully polished.
Engine::SceneObject* MinigameConfig::RestoreResultObject(const QuonMinigames::MinigameEnvironment& environment,
                                                         const IMinigameRestorableData& data) const {
    const auto* sculpting = dynamic_cast<const MinigameEnvironment*>(&environment);
    const auto* choices = dynamic_cast<const MinigameRestorableData*>(&data);
    if (!sculpting || !choices) return nullptr;
    Engine::SceneObject& root = Engine::App().scenes.Add("Result");
    auto& sculpture = root.AddChild("Sculpture").Add<MainSculptureObject>();
    const SculptureConfigPiece& figure = sculpting->Stone().abstractSculpture;
    sculpture.Init(figure, MainSculptureObject::CornersOf(figure, sculpting->Stone().Height()),
                   sculpting->polishingStages.size());
    sculpture.PolishAll();
    const auto applyMaterial = [&](const std::vector<SculptureMaterialAsset>& assets, int index) {
        // An index of -1, or one beyond the list, leaves the material as it is. The stone is
        // applied first, so it remains if there is no paint.
        if (index >= 0 && std::size_t(index) < assets.size()) sculpture.SetMaterial(assets[std::size_t(index)]);
    };
    applyMaterial(sculpting->sculptureMaterials, choices->Material);
    applyMaterial(sculpting->paintingMaterials, choices->Paint);
    sculpture.SetDecor(sculpting->decorationAssets, choices->Decor);
    root.SetEuler({0, sculpting->resultAngle, 0});
    return &root;
}

} // namespace QuonMinigames::DigIt
