#pragma once

#include "base/NamedClasses.h"
#include "engine/motion/Clip.h"
#include "minigames/framework/GameplayState.h"
#include "minigames/framework/MinigameResult.h"
#include "minigames/framework/MinigameTutorial.h"
#include "minigames/painting/Canvas.h"

#include <span>

namespace QuonMinigames::PaintingMinigames {

class PaintingState;

/// Base of the configs of steps in a painting craft. Each kind of step has its own.
class GameStateConfig {
public:
    static const Base::NamedClasses<GameStateConfig>& Classes();
    virtual ~GameStateConfig() = default;

    GameplayStateSettings settings;

    /// Adds the component of the step to `object`.
    virtual PaintingState& AddTo(Engine::SceneObject& object) const = 0;
    using Steps = std::span<const std::unique_ptr<GameStateConfig>>;
    /// Returns an error if the config lacks something, or a step that has to be among those before it.
    virtual Base::Result<> CheckAfter(Steps /*before*/) const { return {}; }
    virtual void Describe(Base::Fields& f) { FIELDS(f, settings); }
};

/// How the player controls the pendulum, from easy to free.
enum class ControllingType : std::uint8_t { ICanPaintFast_0, ICanPaintSlow_1, FullControl_2 };
ENUM_NAMES(ControllingType, ICanPaintFast_0, ICanPaintSlow_1, FullControl_2);

/// How the pendulum reacts to the player with one ControllingType.
struct ControllingSettings {
    ControllingType ControlType = ControllingType::ICanPaintFast_0;
    /// Whether a touch stops the swinging bucket and holds it.
    bool CaptureBucketByTouch = false;
    float BucketGravity = 0, BucketInertia = 0;
    /// Limits the speed of the bucket: gives the allowed speed for the one that it would have. Empty = no limit.
    Base::Curve SpeedLimiter;
    /// Speed of falling paint, in units per second.
    float ParticlesGravity = 0;
    void Describe(Base::Fields& f);
};

/// Settings of the pendulum, the camera and the finale of a painting craft.
struct MinigameGameplaySettings {
    /// Length of a drag over the whole height of the screen, in units of input. PendulumAsset::inputSensetivity
    /// converts these into units of the scene.
    float sencitivity = 1200;
    Base::Curve sensByBucketSpeed = Base::Curve::Constant(1); // factor for pushes
    /// Shape of a line's ends, by the alpha of a picture: the beginning of the line is on the left, its end on the
    /// right. Null = round ends.
    std::shared_ptr<Engine::Sprite> paintingTailTexture;
    ControllingType controllingVariant = ControllingType::ICanPaintFast_0;
    std::vector<ControllingSettings> controllingVariants;
    /// Whether CamDistance and CamOffset replace the usual place of the camera.
    bool UseCustomCamSettings = false;
    float CamDistance = 0;
    Base::Vector3 CamOffset;
    /// Animation of the finished work from its place to the wall, and seconds for which it is shown there.
    std::shared_ptr<const Engine::Clip> finalAnimationClip;
    float autoCompleteTime = 2;
    /// Shader that applies the mask, its "_MaskTex", to pictures of the finished work. Empty = FinalRenderer does it.
    std::string MaskShader;

    ControllingSettings GetControllingSettings() const;
    void Describe(Base::Fields& f);
};

/// Variant of a painting craft: what is painted on, and in which steps.
class PaintingEnvironment final : public QuonMinigames::MinigameEnvironment {
public:
    /// The last one has to be a FinalStateConfig.
    std::vector<std::unique_ptr<GameStateConfig>> states;
    std::string canvasAsset; // a template
    /// Template of what lies around the canvases in the studio; empty = only paper.
    std::string levelAsset;
    CanvasMaterialAsset canvasMaterialAsset;
    std::vector<CanvasFrame> canvasFrames;
    /// Seconds for which the paint of the pendulum lasts, if a bucket consumes 1 per second. 0 = it never runs out.
    float paintFlowAmount = 20;
    std::optional<MinigameGameplaySettings> customGameplaySettings;

    CanvasAsset& MakeCanvasAsset(Engine::SceneObject* parent) const;
    Base::Result<> Check() const override;
    void Describe(Base::Fields& f) override;
};

/// Config of a painting craft: with a pendulum, or with a string.
class PaintingConfig final : public QuonMinigames::MinigameConfig {
public:
    MinigameGameplaySettings defaultMinigameGameplaySettings;
    std::vector<TutorialStage> tutorial;
    std::string music, ambient;
    /// Factor for the thickness of the work in the pictures for the rooms.
    float canvasWidthScaler = 1;

    const MinigameGameplaySettings& SettingsFor(const PaintingEnvironment& environment) const;
    std::string MaskShaderFor(const QuonMinigames::MinigameEnvironment& environment) const override;
    Engine::SceneObject* RestoreResultObject(const QuonMinigames::MinigameEnvironment& environment,
                                             const IMinigameRestorableData& data) const override;
    void Describe(Base::Fields& f) override;
};

/// Data of a finished work: a painting for each canvas.
class MinigameRestorableData final : public IMinigameRestorableData {
public:
    using Images = std::vector<std::shared_ptr<Engine::Texture>>;
    explicit MinigameRestorableData(Images images) : DrawedImages(std::move(images)) {}

    const Images DrawedImages;
};

} // namespace QuonMinigames::PaintingMinigames
