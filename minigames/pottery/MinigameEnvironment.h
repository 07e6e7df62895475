#pragma once

#include "engine/drawing/Material.h"
#include "minigames/framework/TableController.h"
#include "minigames/pottery/Furnace.h"
#include "minigames/pottery/Ornaments.h"
#include "minigames/pottery/SculptingSettings.h"

namespace QuonMinigames::Potter {

class MinigameRestorableData;

/// The steps of a pottery run. Their names are known to analytics and to experiments.
enum class StateType : std::uint8_t {
    None = 0,
    Sculpting = 1,
    Firing = 2,
    Turning = 3,
    MovingBlank = 4,
    Painting = 5,
    Stencils = 6,
    Decoration = 7,
    Final = 8,
    Brushes = 9,
    RawSelection = 10,
    PropsDecoration = 11,
    HandleDecoration = 12,
    SculptingRawSelection = 13,
    Colouring = 14,
    GlassBlowing = 15,
    GlassHeating = 16,
    WoodBurning = 17,
};
ENUM_NAMES(StateType, None, Sculpting, Firing, Turning, MovingBlank, Painting, Stencils, Decoration, Final, Brushes,
           RawSelection, PropsDecoration, HandleDecoration, SculptingRawSelection, Colouring, GlassBlowing,
           GlassHeating, WoodBurning);

enum class FinalHatchType : std::uint8_t { None, ToothShine, LightOn };
ENUM_NAMES(FinalHatchType, None, ToothShine, LightOn);

enum class MinigameType : std::uint8_t { UseOld, Potter, Turning, Blowing };
ENUM_NAMES(MinigameType, UseOld, Potter, Turning, Blowing);
/// One name for what is made and what it is made of.
enum class OldMinigameType : std::uint8_t { Classic, Plafond, Cap, Turning, Blowing };
ENUM_NAMES(OldMinigameType, Classic, Plafond, Cap, Turning, Blowing);

/// A clay to choose, and how it comes out of the kiln.
struct RawSelectionAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    FinalPotMaterialAsset material, finalPotMaterialAsset;
    void Describe(Base::Fields& f) { FIELDS(f, id, icon, material, finalPotMaterialAsset); }
};

/// Of what is painted in a step, in pixels around the piece and up.
constexpr Base::Vector2 PaintResolution{1024, 1024};

/// The glazes to choose from.
struct PaintingGameplaySettings final : Engine::Config {
    std::vector<FinalPotMaterialAsset> PaintingMaterials;
    /// One for each; none: they share one, and each has its own note.
    std::vector<std::string> paintingSounds;
    std::shared_ptr<Engine::Material> PotteryWheelMaterial;
    void Describe(Base::Fields& f) override { FIELDS(f, PaintingMaterials, paintingSounds, PotteryWheelMaterial); }
};

struct BrushesGameplaySettings final : Engine::Config {
    /// Three are a choice. Of any other number the player has the first one.
    std::vector<PotterBrushAsset> BrushAssets;
    /// A stroke stays that near to the height where it began, or may go anywhere.
    bool BrushMovementLimitation = false;
    float MaximumBrushPositionDelta = 0;
    bool ShowPotteryWheel = false;
    std::shared_ptr<Engine::Material> PotteryWheelMaterial;
    Base::Vector2 MinimumDrawingResolution = PaintResolution;
    void Describe(Base::Fields& f) override {
        FIELDS(f, BrushAssets, BrushMovementLimitation, MaximumBrushPositionDelta, ShowPotteryWheel,
               PotteryWheelMaterial, MinimumDrawingResolution);
    }
};

/// Glass is heated before it can be shaped, and has to cool down afterwards. In seconds.
struct GlassBlowingGameplaySettings {
    float HeatingTime = 3, CoolingTime = 1;
    /// How round the heated glass gets.
    float RoundRadius = 0.5f;
    /// A finger that stays down is worth more and more, and that is lost again when it leaves: in seconds of heating,
    /// by second, and at most.
    float pressedProgressUpMultiplier = 0.5f, pressedProgressDownMultiplier = 1, pressedProgressMax = 0.8f;
    /// So many times as fast it gets hot for who leaves that to the furnace.
    float skipTimeMultiplier = 2;
    /// Until the step ends when it is hot.
    float closeDelay = 0.5f;
    /// How the glass looks meanwhile; none: as when it is shaped.
    std::optional<FinalPotMaterialAsset> HeatingMaterial;
    std::string heatingSoundKey = "minigames/Heat";
    void Describe(Base::Fields& f) {
        FIELDS(f, HeatingTime, CoolingTime, RoundRadius, pressedProgressUpMultiplier, pressedProgressDownMultiplier,
               pressedProgressMax, skipTimeMultiplier, closeDelay, HeatingMaterial, heatingSoundKey);
    }
};

struct WoodBurningGameplaySettings {
    PotterBrushAsset Burner;
    /// How the wood is marked where the iron comes down and where it leaves; none: as in between.
    std::optional<PotterBrushAsset> BurnerStartMaterial, BurnerEndMaterial;
    /// What is enough: the share of its whole picture, of which the outer side is seven tenths.
    float DrawToComplete = 0.7f;
    /// Seconds in which the marks get dark in the end.
    float FinishingTime = 0;
    /// The wood turns below the iron.
    bool VaseRotation = false;
    /// Whether the iron points straight away from the wood (0) or to the side (1).
    float TurnFactor = 0.5f;
    Base::Vector2 BurnerMaskResolution = PaintResolution;
    void Describe(Base::Fields& f) {
        FIELDS(f, Burner, BurnerStartMaterial, BurnerEndMaterial, DrawToComplete, FinishingTime, VaseRotation,
               TurnFactor, BurnerMaskResolution);
    }
};

/// What lies over bands that a finger is about to paint, if designers say nothing else: seen on white and on colours.
constexpr Base::Color PointedAt{0.35f, 0.17f, 0.055f, 0.3f};

struct ColouringGameplaySettings {
    std::vector<PotterColouringAsset> ColouringAssets;
    int SegmentCount = 8;
    /// After holding a band that long, all that the finger passes are painted.
    float SelectionTime = 0;
    /// The bands reach over the rim.
    bool drawOnTop = false;
    /// Lies over the bands that a finger is about to paint.
    Base::Color SelectionColor = PointedAt;
    Base::Vector2 MinimumDrawingResolution = PaintResolution;
    std::shared_ptr<Engine::Material> PotteryWheelMaterial;
    void Describe(Base::Fields& f) {
        FIELDS(f, ColouringAssets, SegmentCount, SelectionTime, drawOnTop, PotteryWheelMaterial, SelectionColor,
               MinimumDrawingResolution);
    }
};

struct StencilsGameplaySettings {
    /// Where the pictures of a band begin: at the seam, anywhere, or each band further on by the same part of a turn.
    enum class StencilsShiftMode : std::uint8_t { NoShift, Random, Fixed };
    friend ENUM_NAMES(StencilsShiftMode, NoShift, Random, Fixed);

    std::vector<PotterStencilAsset> StencilAssets;
    int SegmentCount = 8;
    StencilsShiftMode ShiftMode = StencilsShiftMode::NoShift;
    float Shift = 0;
    /// The piece turns by itself meanwhile.
    bool VaseRotation = true;
    /// Seconds in which a new one comes around the pot.
    float TransitionDuration = 0;
    /// Lies over the bands that a finger is about to paint.
    Base::Color SelectionColor = PointedAt;
    Base::Vector2 MinimumDrawingResolution = PaintResolution;
    std::shared_ptr<Engine::Material> PotteryWheelMaterial;
    void Describe(Base::Fields& f) {
        FIELDS(f, StencilAssets, SegmentCount, TransitionDuration, ShiftMode, Shift, VaseRotation, PotteryWheelMaterial,
               SelectionColor, MinimumDrawingResolution);
    }
};

/// What is made, and with what. A step whose settings are missing is left out.
class MinigameEnvironment final : public QuonMinigames::MinigameEnvironment {
public:
    MinigameType minigameType = MinigameType::UseOld;
    MeshType meshType = MeshType::Classic;
    /// Says both where the first one is `UseOld`.
    OldMinigameType typeOfMinigame = OldMinigameType::Classic;
    /// Steps are seen by their second camera.
    bool useCustomCamera = false;
    /// Instead of the usual one. It may begin after the shaping: then one of the `DefaultContours` is on the wheel.
    std::vector<StateType> stateOrder;
    /// Steps that are different here from what they are elsewhere: their words, their camera.
    std::map<StateType, CraftStep> ownStates;
    /// The number of bands grows with the height of the pot.
    bool isSegmentationAdjustable = false;
    /// How fresh clay looks, and how it looks after the kiln.
    FinalPotMaterialAsset sculptMaterial, bruntMaterial;
    std::optional<MinigameGameplaySettings> customGameplaySettings;
    /// In place of these two, where the player may choose.
    std::vector<RawSelectionAsset> RawSelection;
    /// It is made for a tournament, which says what things there are, what they cost, and how long he may shape. The
    /// player may go back to earlier steps.
    bool isTournament = false;

    /// Templates of its own tools: for shaping, for painting and for burning; empty: as everywhere.
    std::string toolPrefab, BrushPrefab, BurnerPrefab;

    SculptingGameplaySettings Sculpting;
    GlassBlowingGameplaySettings GlassBlowing;
    std::optional<WoodBurningGameplaySettings> WoodBurning;
    std::shared_ptr<PaintingGameplaySettings> Painting;
    std::shared_ptr<BrushesGameplaySettings> Brushes;
    std::optional<ColouringGameplaySettings> Colouring;
    std::optional<StencilsGameplaySettings> Stencils;

    OrnamentSettings Ornaments;
    /// After the glaze the player puts something into the vase.
    bool needDecors = false;
    /// How one glaze follows the other, and how fast.
    PreviewChangeType previewChangeType = PreviewChangeType::Shader;
    float previewSpeed = 1;
    /// The room gets it with its flowers or its lampshade.
    bool IsDecorRenderable = true;
    /// Of the camera in the finale, in degrees; 0: as always.
    float CustomFOV = 0;
    /// The piece becomes a lamp: with the lamp of the player's choice, or with this one.
    bool needPlafondState = false;
    int presetPlafond = -1;
    /// Each glaze has its own lamp, which comes by itself.
    bool plafondNumberFromMaterial = false;
    /// -1: the player chooses.
    int LampFor(int glaze) const { return plafondNumberFromMaterial ? glaze : presetPlafond; }
    /// What crowns the finale: a glint on the rim, or the light of its lamp.
    Potter::FinalHatchType finalHatchType = Potter::FinalHatchType::ToothShine;

    /// Measures of the shape are compared with what the sculpting wants.
    std::vector<IngameTarget> Targets() const override;
    std::vector<StateType> StateOrder() const;
    Base::Result<> Check() const override;
    MinigameType TypeOfMinigame() const;
    MeshType TypeOfMesh() const;
    /// For a pot of this height, where the settings name so many.
    int SegmentCount(int wanted, float height) const;
    /// Rings lie on the bands of the stencils.
    int RingSegments() const { return Stencils.value_or(StencilsGameplaySettings()).SegmentCount; }
    Base::Vector2 DrawingResolution(PaintKind kind) const;
    /// Bands are painted after strokes, so they lie over them.
    bool AreBandsOnTop() const;
    /// For both, -1 means that none was chosen.
    const FinalPotMaterialAsset& Clay(int clay) const;
    /// Without a glaze it is as it comes out of the kiln.
    const FinalPotMaterialAsset& Glaze(int index, int clay) const;

    void Describe(Base::Fields& f) override;
};

/// Pottery: what all its variants have in common.
class MinigameConfig final : public QuonMinigames::MinigameConfig {
public:
    MinigameGameplaySettings defaultMinigameGameplaySettings;
    /// Around whatever is made.
    ContourTemplateConfig outline;
    Rotor::Config rotorConfig;
    /// How steps are, whatever is made. Those of clay, wood and glass may differ.
    std::map<StateType, CraftStep> states, potteryStates, turningStates, glassBlowingStates;
    /// What is heard all the time.
    std::string music = "minigames/Music", ambient;
    /// Pictures of the finished piece show it from the side from which it was seen last.
    bool isRotationAppliable = true;
    std::shared_ptr<const Engine::Clip> finalAnimationClip;
    Base::Curve targetObjectRotationAngleCurve = Base::Curve::EaseInOut({0, 0}, {1.1f, 1});
    /// Of pots, and of glass.
    FurnaceSettings furnace, glassFurnace;
    /// For each lamp, and for each thing that covers a piece of the type `Cap`.
    std::vector<std::string> plafondSounds, capSounds;

    const MinigameGameplaySettings& SettingsFor(const MinigameEnvironment& environment) const {
        return environment.customGameplaySettings ? *environment.customGameplaySettings
                                                  : defaultMinigameGameplaySettings;
    }
    /// The way to the finale may be dark.
    TableSettings Table(const MinigameEnvironment& environment, bool isFinaleCovered) const;
    Engine::SceneObject* RestoreResultObject(const QuonMinigames::MinigameEnvironment& environment,
                                             const IMinigameRestorableData& data) const override;

    void Describe(Base::Fields& f) override;
};

} // namespace QuonMinigames::Potter
