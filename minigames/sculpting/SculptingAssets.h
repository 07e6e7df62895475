#pragma once

#include "base/Beside.h"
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
    /// Their alpha is how strongly they show.
    Base::Color veinColor{0.55f, 0.56f, 0.62f, 0.8f};
    /// To a unit.
    float veins = 2.2f;
    /// When it is polished.
    float glossiness = 0.8f;

    /// Into a material of the "Stone" kind, for its surface or for where it is broken.
    void Show(Engine::Material& material, bool isBroken = false) const;
    static std::shared_ptr<Engine::Material> NewMaterial();
    void Describe(Base::Fields& f);
};

/// A stone, or a paint on it.
struct SculptureMaterialAsset : StoneLook {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    /// How the boulder looks from outside and where it is broken, and the figure until it is polished; otherwise like
    /// the finished figure.
    std::optional<StoneLook> stoneMaterialOuter, stoneMaterialInner, abstractSculptureObjectMaterial;

    const StoneLook& Outer() const { return stoneMaterialOuter ? *stoneMaterialOuter : *this; }
    const StoneLook& Inner() const { return stoneMaterialInner ? *stoneMaterialInner : *this; }
    void ShowOnFigure(Engine::Material& material) const;
    void Describe(Base::Fields& f);
};

/// Where the sculpture stands with a decoration, from where it usually does: on a plinth.
struct SculptureExemplar {
    Base::Vector3 position, rotation, scale = Base::Vector3::One;
    void Describe(Base::Fields& f) { FIELDS(f, position, rotation, scale); }
};

/// Something that the finished figure may wear.
struct DecorAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    std::shared_ptr<Figure> figure;
    float glossiness = 0.5f;
    /// How it comes and goes; none: at once.
    std::shared_ptr<const Engine::Clip> showDecorAnimationClip, hideDecorAnimationClip;
    std::optional<SculptureExemplar> sculptureObjectExemplar;
    void Describe(Base::Fields& f);
};

/// A part of the work: one band of the stone from the top down, or one side of the figure.
struct SculptureProcessingStage {
    /// Of a modelled figure, the group of corners that is polished; none: that of the same number. Only polishing asks.
    std::optional<int> GroupId;
    /// The lowest height that belongs to it, in shares of the stone.
    float FromHeight = 0;
    /// Whatever lies in here belongs to it, too.
    std::shared_ptr<Figure> Region;
    /// When that much is done, the rest goes by itself.
    float PercentToComplete = 0.75f;
    QuonMinigames::RotationSettings RotationSettings;
    /// Heard when that much is done, and how the piece moves then; none: it does not.
    std::string OnCompleteSound;
    std::shared_ptr<const Engine::Clip> OnCompleteAnimation;

    void Describe(Base::Fields& f) {
        FIELDS(f, GroupId, FromHeight, Region, PercentToComplete, RotationSettings, OnCompleteSound,
               OnCompleteAnimation);
    }
};

/// What the figure is polished with.
struct MachineAsset {
    std::shared_ptr<Figure> figure;
    /// Its part that turns at work; there may be none.
    std::shared_ptr<Figure> turningFigure;
    /// Where its jet goes from its tip. With one it works where that meets the figure, else where it touches it.
    std::optional<Base::Vector3> DeformDirection;
    /// How far its tip stands from where it is led.
    float meshOffset = 0;
    float glossiness = 0.5f;
    /// Where it stands when the work begins: from there it glides to its place.
    Base::Vector3 baseMachinePos{0.1f, 0.085f, -0.045f};
    /// How it is turned while nobody holds it, in degrees.
    Base::Vector3 baseMachineRot;
    /// Half of how large it is where it touches the figure: it stays before all that bulges there.
    Base::Vector3 boxRaycastSize{0.01f, 0.01f, 0.0001f};
    /// How far it has to be led before it turns that way.
    float eps = 0.005f;
    /// Templates of what is seen while it works, and of particles in the colour of the stone; none of both: dust, and a
    /// jet where it has one.
    std::vector<std::string> effects, particlesToPaint;
    /// Animators among them know by this parameter that it works.
    std::string isWorkingKey = "IsWorking";
    /// While it waits, and while it works.
    std::string defaultLoopSound = "minigames/PolishIdle", polishLoopSound = "minigames/Polish";
    void Describe(Base::Fields& f) {
        FIELDS(f, figure, turningFigure, DeformDirection, meshOffset, glossiness, baseMachinePos, baseMachineRot,
               boxRaycastSize, eps, effects, particlesToPaint, isWorkingKey, defaultLoopSound, polishLoopSound);
    }
};

/// How stone breaks, and how it is polished. Lengths are in units, times in seconds.
struct MinigameGameplaySettings {
    float tapRadius = 1;
    /// A touch that lasts longer, in seconds, or moves farther, in shares of the screen, is no blow: it turns the
    /// table.
    float maxClickTime = 0.25f, maxViewportDeltaToMove = 0.01f;
    /// What flies off: how strongly it is thrown, and by how much the blow lies deeper, so that it leaps up.
    float forceBrokePieces = 2, explosionUpwards = 1;
    /// What the air takes of that, as a share in a second.
    float piecedRigidbodyDrag = 15;
    Base::Curve brokePiecesScaleOverLifetime = Base::Curve::EaseInOut({0.5f, 1}, {1.3f, 0});
    /// So many pieces leave every so many frames.
    int PieceKickInOneFrame = 10, KickPerFrame = 3;
    /// In percent: the others fall through the table and each other.
    int ColliderEnableChance = 75;
    float polishingBrushRadius = 0.2f;
    /// How far it reaches out of the surface that it touches, and into it.
    float polishingBrushDeepOut = 0.2f, polishingBrushDeepIn = 0.2f;
    /// How much of its area gets smooth, and how much gets its shine.
    float abstractMeshBrushRadiusMultiplier = 1, polishingBrushRadiusMultiplier = 0.85f;
    /// So many hundredths of the way there are done in a second.
    float paintingIntencity = 0.2f;
    float timeToFinishPolishingState = 1;
    float cursorSpeed = 20;
    /// Above this speed the table is heard for longer, in degrees a step.
    float angleDeltaToPlayRotSound = 6;
    // Blows that come by themselves when the player skips the work.
    float skipTapRadius = 1, skipTapInterval = 0.1f;
    /// Each is near the last one: the first place found within this distance, or the nearest of some.
    float minSkipTapDistance = 0;
    int skipTapMaxCount = 20;
    /// How the place where the finished figure stands moves; none: as usual.
    std::shared_ptr<const Engine::Clip> finalAnimationClip;
    /// How the table gets to an angle that a step wants; none: as usual.
    Base::Curve targetObjectRotationAngleCurve;

    void Describe(Base::Fields& f);
};

/// What stands in the stone, and what may be done with it.
class MinigameEnvironment final : public QuonMinigames::MinigameEnvironment {
public:
    std::shared_ptr<Figure> figure;
    StoneShape stone;
    /// One that somebody has modelled. The figure in it is what is freed; with another one here as well it is the rough
    /// shell around that.
    std::shared_ptr<StoneConfig> stoneConfig;
    std::vector<SculptureProcessingStage> sculptingStages{{}}, polishingStages{{}};
    std::vector<SculptureMaterialAsset> sculptureMaterials;
    /// The figure is painted with one of these in the end; none: it stays as it is.
    std::vector<SculptureMaterialAsset> paintingMaterials;
    /// The primer that it gets before the player has chosen one.
    std::optional<SculptureMaterialAsset> startMaterial;
    /// Down to where new paint has run on the figure, and from where up the old one has gone, in shares of its height,
    /// by the seconds that are left; and how fast those go by.
    Base::Curve AppearCurve = Base::Curve::EaseInOut({0, -0.05f}, {0.9f, 1.05f}), DisappearCurve = AppearCurve;
    float transitionSpeed = 1;
    /// How the table stands in the later steps, where that is different for this figure.
    std::map<std::string, RotationSettings> stateRotationSettings;
    Base::Vector3 positionGameplayObjectOnScene, scaleGameplayObjectOnScene = Base::Vector3::One;
    std::vector<DecorAsset> decorationAssets;
    MachineAsset machine;
    /// The table turns by itself while the figure is polished, and a finger beside that leads it. None: it stands as
    /// the stage wants it.
    std::optional<CustomRotor::Config> polishingRotor;
    /// From where it is seen while the player dresses it up; none: from where the step says.
    std::optional<Base::Vector3> decorCameraPosition;
    /// Templates: what shines around the finished figure, and its shadow on the table in place of the usual round one.
    std::string wowEffectObjectRoot, occlusionShadowTemplate;
    /// How it stands in the room: a little turned, in degrees.
    float resultAngle = 20;
    std::optional<MinigameGameplaySettings> customGameplaySettings;

    /// The stone that is used when the player may not choose. Without one he has to.
    int defaultMaterialIndex = -1;
    bool isMaterialChooseGameplayStateSkippable = false, isSculptingGameplayStateSkippable = false;
    bool isPolishingGameplayStateSkippable = false, isPaintGameplayStateSkippable = false;
    bool isDecorGameplayStateSkippable = false;
    /// There would be something to choose.
    bool IsPaintGameplayStateSkippable() const { return isPaintGameplayStateSkippable && !paintingMaterials.empty(); }

    /// With the figure in it, as nobody has touched it.
    const StoneConfig& Stone() const { return GetMade().stone; }
    /// What a craft begins with: a stone to break, and how the figure in it looks then. For the first one they are
    /// there already.
    struct Beginning {
        StoneConfig stone;
        std::vector<Engine::Mesh::Corner> figure;
    };
    Beginning Begin() const;

    void Describe(Base::Fields& f) override;
    Base::Result<> Check() const override {
        return figure || IsFigureModelled() ? Base::Result<>() : Base::Error{"there is no figure to be freed", ""};
    }
    void Loaded() override;
    void MakeAhead() const override;
    void ForgetMade() const override;

private:
    bool IsFigureModelled() const { return stoneConfig && !stoneConfig->abstractSculpture.corners.empty(); }
    StoneConfig MakeStone() const;

    struct Made {
        StoneConfig stone;
        mutable std::optional<Beginning> next;
    };
    const Made& GetMade() const {
        MakeAhead();
        return made.Get();
    }
    mutable Base::Beside<Made> made; // last: it is made of all else
};

/// What the finished figure is made of.
class MinigameRestorableData final : public IMinigameRestorableData {
public:
    int Material = 0, Paint = -1, Decor = -1;
};

class MinigameConfig final : public QuonMinigames::MinigameConfig {
public:
    TableSettings table;
    MinigameGameplaySettings defaultMinigameGameplaySettings;
    /// What is heard when the first stone of the row is chosen, the second one, and so on; the same of decorations.
    std::vector<std::string> stoneSelectSounds, faucetSelectSounds;
    /// One of them for each blow.
    std::vector<std::string> stoneKickSounds;
    /// How the stone goes when another one is chosen, which is there after a third of that, and how that comes. None:
    /// they shrink and grow.
    std::shared_ptr<const Engine::Clip> changeOutAnimationClip, changeInAnimationClip;
    /// One of them when the finger leaves the table that turns fast, or slowly.
    std::vector<std::string> tableRotateSounds, tableRotateShortSounds;
    /// When the praise is over, a final clip still has its time, and so many seconds pass.
    float additionalFinishDelayTime = 0;

    Engine::SceneObject* RestoreResultObject(const QuonMinigames::MinigameEnvironment& environment,
                                             const IMinigameRestorableData& data) const override;
    void Describe(Base::Fields& f) override;
};

} // namespace QuonMinigames::DigIt
