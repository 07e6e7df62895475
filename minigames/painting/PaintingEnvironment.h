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

/// A step of a painting craft, as designers set it. Each kind of step has its own.
class GameStateConfig {
public:
    static const Base::NamedClasses<GameStateConfig>& Classes();
    virtual ~GameStateConfig() = default;

    GameplayStateSettings settings;

    /// Lets the step begin in this place.
    virtual PaintingState& AddTo(Engine::SceneObject& place) const = 0;
    /// Whether it has all that it needs, with the steps before it.
    using Steps = std::span<const std::unique_ptr<GameStateConfig>>;
    virtual Base::Result<> CheckAfter(Steps /*before*/) const { return {}; }
    virtual void Describe(Base::Fields& f) { FIELDS(f, settings); }
};

/// How the player moves the pendulum, from easy to free.
enum class ControllingType : std::uint8_t { ICanPaintFast_0, ICanPaintSlow_1, FullControl_2 };
ENUM_NAMES(ControllingType, ICanPaintFast_0, ICanPaintSlow_1, FullControl_2);

struct ControllingSettings {
    ControllingType ControlType = ControllingType::ICanPaintFast_0;
    /// A touch holds the bucket while it swings.
    bool CaptureBucketByTouch = false;
    float BucketGravity = 0, BucketInertia = 0;
    /// From how fast the bucket would be to how fast it may be.
    Base::Curve SpeedLimiter;
    /// How fast paint falls.
    float ParticlesGravity = 0;
    void Describe(Base::Fields& f);
};

struct MinigameGameplaySettings {
    /// Units for a touch over the whole height of the screen.
    float sencitivity = 1200;
    Base::Curve sensByBucketSpeed = Base::Curve::Constant(1);
    /// Where there is paint at the ends of a line, by its alpha: from left to right from the first drop to the last
    /// one. None: they are round.
    std::shared_ptr<Engine::Sprite> paintingTailTexture;
    ControllingType controllingVariant = ControllingType::ICanPaintFast_0;
    std::vector<ControllingSettings> controllingVariants;
    /// Another place for the camera.
    bool UseCustomCamSettings = false;
    float CamDistance = 0;
    Base::Vector3 CamOffset;
    /// How the finished work gets from where it lies to the wall, and how long it is looked at there.
    std::shared_ptr<const Engine::Clip> finalAnimationClip;
    float autoCompleteTime = 2;
    /// Cuts the finished work out by a mask, its "_MaskTex", where its pictures want that; none: as usual.
    std::string MaskShader;

    ControllingSettings GetControllingSettings() const;
    void Describe(Base::Fields& f);
};

/// What is painted, on what, and in which steps.
class PaintingEnvironment final : public QuonMinigames::MinigameEnvironment {
public:
    /// The last one is the final one.
    std::vector<std::unique_ptr<GameStateConfig>> states;
    std::string canvasAsset; // a template
    /// What lies around the canvases in the studio: a template; none: only paper.
    std::string levelAsset;
    CanvasMaterialAsset canvasMaterialAsset;
    std::vector<CanvasFrame> canvasFrames;
    /// Seconds of paint in a bucket; 0: it never runs dry.
    float paintFlowAmount = 20;
    std::optional<MinigameGameplaySettings> customGameplaySettings;

    CanvasAsset& MakeCanvasAsset(Engine::SceneObject* parent) const;
    Base::Result<> Check() const override;
    void Describe(Base::Fields& f) override;
};

/// The crafts of painting: with the pendulum, and with a string.
class PaintingConfig final : public QuonMinigames::MinigameConfig {
public:
    MinigameGameplaySettings defaultMinigameGameplaySettings;
    std::vector<TutorialStage> tutorial;
    std::string music, ambient;
    /// Of the work in the pictures for the rooms.
    float canvasWidthScaler = 1;

    const MinigameGameplaySettings& SettingsFor(const PaintingEnvironment& environment) const;
    std::string MaskShaderFor(const QuonMinigames::MinigameEnvironment& environment) const override;
    Engine::SceneObject* RestoreResultObject(const QuonMinigames::MinigameEnvironment& environment,
                                             const IMinigameRestorableData& data) const override;
    void Describe(Base::Fields& f) override;
};

/// What a finished work is made of: a painting for each canvas.
class MinigameRestorableData final : public IMinigameRestorableData {
public:
    using Images = std::vector<std::shared_ptr<Engine::Texture>>;
    explicit MinigameRestorableData(Images images) : DrawedImages(std::move(images)) {}

    const Images DrawedImages;
};

} // namespace QuonMinigames::PaintingMinigames
