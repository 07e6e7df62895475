#pragma once

#include "base/BackgroundResult.h"
#include "base/Curve.h"
#include "engine/drawing/Sprite.h"
#include "minigames/framework/TableController.h"
#include "minigames/framework/rendering/Figure.h"
#include "minigames/sculpting/CustomRotor.h"
#include "minigames/sculpting/StoneConfig.h"

namespace Engine {
class Material;
}

namespace QuonMinigames::DigIt {

struct StoneLook {
    Base::Color color{0.93f, 0.91f, 0.88f, 1};
    /// Alpha is how strongly the veins are visible.
    Base::Color veinColor{0.55f, 0.56f, 0.62f, 0.8f};
    /// Density of the veins.
    float veins = 2.2f;
    /// Of the polished stone.
    float glossiness = 0.8f;

    /// Writes this look into a material with the "Stone" shader, as its surface or as its broken parts.
    void ApplyTo(Engine::Material& material, bool isBroken = false) const;
    static std::shared_ptr<Engine::Material> NewMaterial();
    void Describe(Base::Fields& f);
};

/// Stone of the sculpture, or paint on it.
struct SculptureMaterialAsset : StoneLook {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    /// Looks of the boulder outside and where it is broken, and of the figure before it is polished; none = like the
    /// finished figure.
    std::optional<StoneLook> stoneMaterialOuter, stoneMaterialInner, abstractSculptureObjectMaterial;

    const StoneLook& Outer() const { return stoneMaterialOuter ? *stoneMaterialOuter : *this; }
    const StoneLook& Inner() const { return stoneMaterialInner ? *stoneMaterialInner : *this; }
    void ApplyToFigure(Engine::Material& material) const;
    void Describe(Base::Fields& f);
};

/// Place of the sculpture together with a decoration, such as a plinth. Relative to its usual place.
struct SculptureExemplar {
    Base::Vector3 position, rotation, scale = Base::Vector3::One;
    void Describe(Base::Fields& f) { FIELDS(f, position, rotation, scale); }
};

/// Decoration for the finished figure.
struct DecorAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    std::shared_ptr<Figure> figure;
    float glossiness = 0.5f;
    /// Animations with which it appears and disappears; none = at once.
    std::shared_ptr<const Engine::Clip> showDecorAnimationClip, hideDecorAnimationClip;
    std::optional<SculptureExemplar> sculptureObjectExemplar;
    void Describe(Base::Fields& f);
};

/// Stage of the work: one layer of the stone, from the top down, or one side of the figure that is polished.
struct SculptureProcessingStage {
    /// Only for polishing a modelled figure: group of vertices that this stage polishes; none = the group with the
    /// stage's own index.
    std::optional<int> GroupId;
    /// Lowest height of this layer, as a fraction of the stone's height.
    float FromHeight = 0;
    /// Everything within this figure belongs to the stage, too; may be null.
    std::shared_ptr<Figure> Region;
    /// Fraction of the work that the player has to do; the rest completes itself.
    float PercentToComplete = 0.75f;
    QuonMinigames::RotationSettings RotationSettings;
    /// Sound and animation when the stage is complete; may be empty.
    std::string OnCompleteSound;
    std::shared_ptr<const Engine::Clip> OnCompleteAnimation;

    void Describe(Base::Fields& f) {
        FIELDS(f, GroupId, FromHeight, Region, PercentToComplete, RotationSettings, OnCompleteSound,
               OnCompleteAnimation);
    }
};

/// Tool with which the player polishes the figure.
struct MachineAsset {
    std::shared_ptr<Figure> figure;
    /// Part that turns while the tool works; may be null.
    std::shared_ptr<Figure> turningFigure;
    /// Direction of the jet from the tip. The tool works where its jet hits the figure; without a jet, where it touches
    /// it.
    std::optional<Base::Vector3> DeformDirection;
    /// Distance between the tool and the point to which it is led.
    float meshOffset = 0;
    float glossiness = 0.5f;
    /// Position at the start of the step, from which the tool glides to its rest place.
    Base::Vector3 baseMachinePos{0.1f, 0.085f, -0.045f};
    /// Rotation while the player doesn't hold the tool, in degrees.
    Base::Vector3 baseMachineRot;
    /// Half the size of the tool where it touches the figure. It stays in front of all bulges within this size.
    Base::Vector3 boxRaycastSize{0.01f, 0.01f, 0.0001f};
    /// Distance by which the tool has to move before it turns into that direction.
    float eps = 0.005f;
    /// Templates of effects that play while the tool works; those in `particlesToPaint` get the colour of the stone. If
    /// both are empty, there is dust, and a jet of water if `DeformDirection` is set.
    std::vector<std::string> effects, particlesToPaint;
    /// Parameter of the effects' animators that is true while the tool works.
    std::string isWorkingKey = "IsWorking";
    /// Looped while the tool waits, and while it works.
    std::string defaultLoopSound = "minigames/PolishIdle", polishLoopSound = "minigames/Polish";
    void Describe(Base::Fields& f) {
        FIELDS(f, figure, turningFigure, DeformDirection, meshOffset, glossiness, baseMachinePos, baseMachineRot,
               boxRaycastSize, eps, effects, particlesToPaint, isWorkingKey, defaultLoopSound, polishLoopSound);
    }
};

/// How stone breaks, and how it is polished. Lengths are in units of the scene, times in seconds.
struct MinigameGameplaySettings {
    float tapRadius = 1;
    /// A touch that lasts longer, or moves farther (as a fraction of the screen), is no blow, but turns the table.
    float maxClickTime = 0.25f, maxViewportDeltaToMove = 0.01f;
    /// Force that throws broken pieces, and distance by which its centre lies below the blow, so that they leap up.
    float forceBrokePieces = 2, explosionUpwards = 1;
    /// Air resistance: fraction of their speed that pieces lose, as a rate per second.
    float piecedRigidbodyDrag = 15;
    Base::Curve brokePiecesScaleOverLifetime = Base::Curve::EaseInOut({0.5f, 1}, {1.3f, 0});
    /// Number of broken pieces that leave the stone at once, and number of frames until the next ones do.
    int PieceKickInOneFrame = 10, KickPerFrame = 3;
    /// Percentage of pieces that collide with the table and each other.
    int ColliderEnableChance = 75;
    float polishingBrushRadius = 0.2f;
    /// How far the brush reaches out of the surface that it touches, and into it.
    float polishingBrushDeepOut = 0.2f, polishingBrushDeepIn = 0.2f;
    /// Part of the brush's area that becomes smooth, and part that becomes shiny.
    float abstractMeshBrushRadiusMultiplier = 1, polishingBrushRadiusMultiplier = 0.85f;
    /// Speed of polishing in the middle of the brush: percentage of the remaining work, as a rate per second.
    float paintingIntencity = 0.2f;
    float timeToFinishPolishingState = 1;
    /// Speed at which the polishing tool follows the finger: part of the remaining distance, as a rate per second.
    float cursorSpeed = 20;
    /// If the finger leaves the table at a higher speed (in degrees per 0.01 seconds), a longer sound plays.
    float angleDeltaToPlayRotSound = 6;
    // Blows that come by themselves when the player skips the work.
    float skipTapRadius = 1, skipTapInterval = 0.1f;
    /// Each blow falls on a random piece. Up to 20 pieces are drawn for it, until one is gone already, or within this
    /// distance of the last blow.
    float minSkipTapDistance = 0;
    int skipTapMaxCount = 20;
    /// Animation of the finished figure; none = as in TableSettings.
    std::shared_ptr<const Engine::Clip> finalAnimationClip;
    /// How the table turns to the angle of a step; none = as in TableSettings.
    Base::Curve targetObjectRotationAngleCurve;

    void Describe(Base::Fields& f);
};

/// Describes one sculpture: its figure and stone, the stages of the work, and what the player can choose.
class MinigameEnvironment final : public QuonMinigames::MinigameEnvironment {
public:
    std::shared_ptr<Figure> figure;
    StoneShape stone;
    /// Modelled stone; null = the stone is generated from `stone`. The player frees the figure in it, or `figure` if
    /// that is set, too: then the one in the modelled stone is the rough shell around `figure`.
    std::shared_ptr<StoneConfig> stoneConfig;
    std::vector<SculptureProcessingStage> sculptingStages{{}}, polishingStages{{}};
    std::vector<SculptureMaterialAsset> sculptureMaterials;
    /// Paints for the finished figure; empty = it isn't painted.
    std::vector<SculptureMaterialAsset> paintingMaterials;
    /// Primer that the figure has until the player chooses a paint.
    std::optional<SculptureMaterialAsset> startMaterial;
    /// Change of the paint: the new one is visible above `AppearCurve`, the old one below `DisappearCurve`. Values are
    /// fractions of the figure's height, over the remaining seconds. `transitionSpeed`: 1 = real time.
    Base::Curve AppearCurve = Base::Curve::EaseInOut({0, -0.05f}, {0.9f, 1.05f}), DisappearCurve = AppearCurve;
    float transitionSpeed = 1;
    /// Rotation of the table for steps other than sculpting and polishing; replaces the one in their config.
    std::map<std::string, RotationSettings> stateRotationSettings;
    Base::Vector3 positionGameplayObjectOnScene, scaleGameplayObjectOnScene = Base::Vector3::One;
    std::vector<DecorAsset> decorationAssets;
    MachineAsset machine;
    /// During polishing, the table turns by itself, and follows a finger beside the figure. None = the table behaves as
    /// the stage says.
    std::optional<CustomRotor::Config> polishingRotor;
    /// Position of the camera for the choice of a decoration and the finale; none = as the steps say.
    std::optional<Base::Vector3> decorCameraPosition;
    /// Templates: effect around the finished figure, and its shadow on the table; empty = no effect, and a round
    /// shadow.
    std::string wowEffectObjectRoot, occlusionShadowTemplate;
    /// Rotation of the finished figure in pictures for the room, in degrees.
    float resultAngle = 20;
    std::optional<MinigameGameplaySettings> customGameplaySettings;

    /// The steps that are "skippable" here are always left out. `defaultMaterialIndex` is the stone that is used then;
    /// if it is -1, the player has to choose one.
    int defaultMaterialIndex = -1;
    bool isMaterialChooseGameplayStateSkippable = false, isSculptingGameplayStateSkippable = false;
    bool isPolishingGameplayStateSkippable = false, isPaintGameplayStateSkippable = false;
    bool isDecorGameplayStateSkippable = false;
    /// Returns true if the painting is left out although there are paints.
    bool IsPaintGameplayStateSkippable() const { return isPaintGameplayStateSkippable && !paintingMaterials.empty(); }

    /// Returns the untouched stone, with the figure in it.
    const StoneConfig& Stone() const { return GetMade().stone; }
    /// Data that each run needs for itself, because it changes them: the stone, and the vertices of the figure in it.
    /// For the first run they are prepared ahead.
    struct RunData {
        StoneConfig stone;
        std::vector<Engine::Mesh::Vertex> figure;
    };
    RunData TakeRunData() const;

    void Describe(Base::Fields& f) override;
    Base::Result<> Check() const override {
        return figure || IsFigureModelled() ? Base::Result<>() : Base::Error{"there is no figure to be freed", ""};
    }
    void Loaded() override;
    void MakeAhead() const override;
    void ReleasePrepared() const override;

private:
    bool IsFigureModelled() const { return stoneConfig && !stoneConfig->abstractSculpture.corners.empty(); }
    StoneConfig MakeStone() const;

    struct Made {
        StoneConfig stone;
        mutable std::optional<RunData> prepared;
    };
    const Made& GetMade() const {
        MakeAhead();
        return made.Get();
    }
    mutable Base::BackgroundResult<Made> made; // the last field: computed from the others
};

/// Choices of the player, from which the finished figure is restored. Indices; -1 = none.
class MinigameRestorableData final : public IMinigameRestorableData {
public:
    int Material = 0, Paint = -1, Decor = -1;
};

class MinigameConfig final : public QuonMinigames::MinigameConfig {
public:
    TableSettings table;
    MinigameGameplaySettings defaultMinigameGameplaySettings;
    /// Sounds for choosing a stone, and a decoration, by its index.
    std::vector<std::string> stoneSelectSounds, faucetSelectSounds;
    /// Each blow plays a random one.
    std::vector<std::string> stoneKickSounds;
    /// Animations when the player chooses another stone. The new one appears after a third of the first animation. None
    /// = the stones shrink and grow.
    std::shared_ptr<const Engine::Clip> changeOutAnimationClip, changeInAnimationClip;
    /// A random one plays when the finger leaves the table: from the first list if it turns fast, else from the second.
    std::vector<std::string> tableRotateSounds, tableRotateShortSounds;
    /// If there is a clip for the finale, the player sees the figure after the praise for the length of the clip and
    /// these seconds.
    float additionalFinishDelayTime = 0;

    Engine::SceneObject* RestoreResultObject(const QuonMinigames::MinigameEnvironment& environment,
                                             const IMinigameRestorableData& data) const override;
    void Describe(Base::Fields& f) override;
};

} // namespace QuonMinigames::DigIt
