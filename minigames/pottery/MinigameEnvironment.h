#pragma once

#include "engine/drawing/Material.h"
#include "minigames/framework/TableController.h"
#include "minigames/pottery/Furnace.h"
#include "minigames/pottery/Ornaments.h"
#include "minigames/pottery/SculptingSettings.h"

namespace QuonMinigames::Potter {

class MinigameRestorableData;

/// Steps of a craft at the wheel. Content, analytics and experiments use their names.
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

/// Effect in the finale: a glint on the rim of the piece (ToothShine), or its lamp is switched on (LightOn).
enum class FinalHatchType : std::uint8_t { None, ToothShine, LightOn };
ENUM_NAMES(FinalHatchType, None, ToothShine, LightOn);

enum class MinigameType : std::uint8_t { UseOld, Potter, Turning, Blowing };
ENUM_NAMES(MinigameType, UseOld, Potter, Turning, Blowing);
/// One value for both MinigameType and MeshType. Only counts where `minigameType` is UseOld.
enum class OldMinigameType : std::uint8_t { Classic, Plafond, Cap, Turning, Blowing };
ENUM_NAMES(OldMinigameType, Classic, Plafond, Cap, Turning, Blowing);

/// Clay that the player can choose: `material` is its look while it is raw, `finalPotMaterialAsset` after firing.
struct RawSelectionAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    FinalPotMaterialAsset material, finalPotMaterialAsset;
    void Describe(Base::Fields& f) { FIELDS(f, id, icon, material, finalPotMaterialAsset); }
};

/// Default size of a paint layer, in pixels: x goes around the piece, y from its foot to its top.
constexpr Base::Vector2 PaintResolution{1024, 1024};

/// Step in which the player chooses a glaze.
struct PaintingGameplaySettings final : Engine::Config {
    std::vector<FinalPotMaterialAsset> PaintingMaterials;
    /// One sound for each glaze. Empty: all use the same sound at different pitches.
    std::vector<std::string> paintingSounds;
    std::shared_ptr<Engine::Material> PotteryWheelMaterial;
    void Describe(Base::Fields& f) override { FIELDS(f, PaintingMaterials, paintingSounds, PotteryWheelMaterial); }
};

struct BrushesGameplaySettings final : Engine::Config {
    /// The player can choose if there are exactly three, or in a tournament. Otherwise they paint with the first one.
    std::vector<PotterBrushAsset> BrushAssets;
    /// With the limitation, a stroke stays within this distance above and below the height where it began.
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

/// Glass is heated before the player can shape it, and cools down afterwards. Times are in seconds.
struct GlassBlowingGameplaySettings {
    float HeatingTime = 3, CoolingTime = 1;
    /// How far the heated glass bulges.
    float RoundRadius = 0.5f;
    /// Bonus for holding the finger down, added to the heating time: it grows by the first value per second, shrinks by
    /// the second one per second after the finger is lifted, and never exceeds the third one (seconds).
    float pressedProgressUpMultiplier = 0.5f, pressedProgressDownMultiplier = 1, pressedProgressMax = 0.8f;
    /// Speed of the heating after the player has pressed "skip"; 1 = as with a finger.
    float skipTimeMultiplier = 2;
    /// Time between the end of the heating and the next step.
    float closeDelay = 0.5f;
    /// Look of the glass while it is heated; none = `sculptMaterial` of the environment.
    std::optional<FinalPotMaterialAsset> HeatingMaterial;
    std::string heatingSoundKey = "minigames/Heat";
    void Describe(Base::Fields& f) {
        FIELDS(f, HeatingTime, CoolingTime, RoundRadius, pressedProgressUpMultiplier, pressedProgressDownMultiplier,
               pressedProgressMax, skipTimeMultiplier, closeDelay, HeatingMaterial, heatingSoundKey);
    }
};

struct WoodBurningGameplaySettings {
    PotterBrushAsset Burner;
    /// Marks at the start and at the end of a stroke; none = the same as `Burner`.
    std::optional<PotterBrushAsset> BurnerStartMaterial, BurnerEndMaterial;
    /// The step ends when this fraction of the paint layer is marked. The outer side of the wood takes up at most 0.7
    /// of it.
    float DrawToComplete = 0.7f;
    /// Seconds in which the marks darken at the end of the step.
    float FinishingTime = 0;
    /// True: the wood turns by itself below the iron.
    bool VaseRotation = false;
    /// Direction of the iron: 0 = straight away from the surface of the wood, 1 = to the right.
    float TurnFactor = 0.5f;
    Base::Vector2 BurnerMaskResolution = PaintResolution;
    void Describe(Base::Fields& f) {
        FIELDS(f, Burner, BurnerStartMaterial, BurnerEndMaterial, DrawToComplete, FinishingTime, VaseRotation,
               TurnFactor, BurnerMaskResolution);
    }
};

/// Default highlight of the band under the finger; visible on white and on colours.
constexpr Base::Color BandHighlight{0.35f, 0.17f, 0.055f, 0.3f};

struct ColouringGameplaySettings {
    std::vector<PotterColouringAsset> ColouringAssets;
    int SegmentCount = 8;
    /// Seconds for which the player has to hold a band; after that the finger paints all bands that it passes.
    float SelectionTime = 0;
    /// True: the bands together also cover the rim.
    bool drawOnTop = false;
    /// Laid over the band under the finger.
    Base::Color SelectionColor = BandHighlight;
    Base::Vector2 MinimumDrawingResolution = PaintResolution;
    std::shared_ptr<Engine::Material> PotteryWheelMaterial;
    void Describe(Base::Fields& f) {
        FIELDS(f, ColouringAssets, SegmentCount, SelectionTime, drawOnTop, PotteryWheelMaterial, SelectionColor,
               MinimumDrawingResolution);
    }
};

struct StencilsGameplaySettings {
    /// Where the pictures of a band begin: at the seam of the piece, at a random place, or `Shift` further on than in
    /// the band below.
    enum class StencilsShiftMode : std::uint8_t { NoShift, Random, Fixed };
    friend ENUM_NAMES(StencilsShiftMode, NoShift, Random, Fixed);

    std::vector<PotterStencilAsset> StencilAssets;
    int SegmentCount = 8;
    StencilsShiftMode ShiftMode = StencilsShiftMode::NoShift;
    float Shift = 0;
    /// True: the piece turns by itself during this step.
    bool VaseRotation = true;
    /// Seconds in which a new picture spreads around the piece; 0 = at once.
    float TransitionDuration = 0;
    /// Laid over the bands that the chosen stencil would cover if the finger were lifted now.
    Base::Color SelectionColor = BandHighlight;
    Base::Vector2 MinimumDrawingResolution = PaintResolution;
    std::shared_ptr<Engine::Material> PotteryWheelMaterial;
    void Describe(Base::Fields& f) {
        FIELDS(f, StencilAssets, SegmentCount, TransitionDuration, ShiftMode, Shift, VaseRotation, PotteryWheelMaterial,
               SelectionColor, MinimumDrawingResolution);
    }
};

/// Describes one craft at the wheel: what the player makes, from which material, and in which steps. Steps without
/// their settings are left out.
class MinigameEnvironment final : public QuonMinigames::MinigameEnvironment {
public:
    MinigameType minigameType = MinigameType::UseOld;
    MeshType meshType = MeshType::Classic;
    /// Replaces `minigameType` and `meshType` if `minigameType` is UseOld.
    OldMinigameType typeOfMinigame = OldMinigameType::Classic;
    /// True: steps that have a `SecondCamera` use it.
    bool useCustomCamera = false;
    /// Steps in this order; empty = the default order. Without a step that shapes the piece, the run begins with one of
    /// the `DefaultContours`.
    std::vector<StateType> stateOrder;
    /// Steps that replace those of the MinigameConfig, for example because of another text or camera.
    std::map<StateType, CraftStep> ownStates;
    /// True: a higher piece has more bands to paint.
    bool isSegmentationAdjustable = false;
    /// Look of the raw piece, and of the fired one without a glaze. A clay from `RawSelection` replaces both.
    FinalPotMaterialAsset sculptMaterial, bruntMaterial;
    std::optional<MinigameGameplaySettings> customGameplaySettings;
    /// Clays that the player can choose from.
    std::vector<RawSelectionAsset> RawSelection;
    /// True: the piece is made for a tournament, which sets the prices of clays, paints and ornaments, and the time for
    /// shaping. The player can return to earlier steps.
    bool isTournament = false;

    /// Templates of the tools for shaping, painting and burning; empty = the usual tool.
    std::string toolPrefab, BrushPrefab, BurnerPrefab;

    SculptingGameplaySettings Sculpting;
    GlassBlowingGameplaySettings GlassBlowing;
    std::optional<WoodBurningGameplaySettings> WoodBurning;
    std::shared_ptr<PaintingGameplaySettings> Painting;
    std::shared_ptr<BrushesGameplaySettings> Brushes;
    std::optional<ColouringGameplaySettings> Colouring;
    std::optional<StencilsGameplaySettings> Stencils;

    OrnamentSettings Ornaments;
    /// True: after the glaze, the player chooses flowers for the vase.
    bool needDecors = false;
    /// Animation of a change of glaze, and its speed (1 = normal).
    PreviewChangeType previewChangeType = PreviewChangeType::Shader;
    float previewSpeed = 1;
    /// True: pictures of the finished piece include its flowers, and its lampshade or lid.
    bool IsDecorRenderable = true;
    /// Field of view of the camera in the finale, in degrees; 0 = as usual.
    float CustomFOV = 0;
    /// `needPlafondState`: the default order of steps includes the choice of a lampshade or a lid. `presetPlafond` is
    /// an index in `Ornaments.FinalLamps` that is used without asking; -1 = the player chooses.
    bool needPlafondState = false;
    int presetPlafond = -1;
    /// True: each glaze has its own lampshade or lid, with the same index, which is used without asking.
    bool plafondNumberFromMaterial = false;
    /// Returns the index of the lampshade or lid that is used without asking; -1 = the player chooses.
    int LampFor(int glaze) const { return plafondNumberFromMaterial ? glaze : presetPlafond; }
    Potter::FinalHatchType finalHatchType = Potter::FinalHatchType::ToothShine;

    /// Returns the targets of the run, with the values to which the shape is compared.
    std::vector<IngameTarget> Targets() const override;
    std::vector<StateType> StateOrder() const;
    Base::Result<> Check() const override;
    MinigameType TypeOfMinigame() const;
    MeshType TypeOfMesh() const;
    /// Returns the number of bands for a piece of this height. `defaultCount` is the number for a piece of
    /// `PotDefaultHeight`.
    int SegmentCount(int defaultCount, float height) const;
    /// Number of bands for rings of ornaments; the same as for stencils.
    int RingSegments() const { return Stencils.value_or(StencilsGameplaySettings()).SegmentCount; }
    Base::Vector2 DrawingResolution(PaintKind kind) const;
    /// Returns true if painted bands cover strokes of the brush, because their step comes later.
    bool AreBandsOnTop() const;
    /// Returns the look of the raw piece. `clay` is an index in `RawSelection`; -1 = none was chosen.
    const FinalPotMaterialAsset& Clay(int clay) const;
    /// Returns the look of the fired piece. `index` is the glaze; -1 = none was chosen.
    const FinalPotMaterialAsset& Glaze(int index, int clay) const;

    void Describe(Base::Fields& f) override;
};

/// Config of all crafts at the wheel: pottery, woodturning and glassblowing.
class MinigameConfig final : public QuonMinigames::MinigameConfig {
public:
    MinigameGameplaySettings defaultMinigameGameplaySettings;
    /// Outline of the wanted shape.
    ContourTemplateConfig outline;
    Rotor::Config rotorConfig;
    /// Settings of the steps. Those for clay, wood or glass replace the ones in `states`.
    std::map<StateType, CraftStep> states, potteryStates, turningStates, glassBlowingStates;
    /// Looped during the whole run. Steps may replace `ambient`, which may be empty.
    std::string music = "minigames/Music", ambient;
    /// True: pictures show the finished piece from the side that the player saw last.
    bool isRotationAppliable = true;
    std::shared_ptr<const Engine::Clip> finalAnimationClip;
    Base::Curve targetObjectRotationAngleCurve = Base::Curve::EaseInOut({0, 0}, {1.1f, 1});
    /// Kiln for pots, and furnace for glass.
    FurnaceSettings furnace, glassFurnace;
    /// Sounds of the objects in `FinalLamps`, by index: `capSounds` for pieces of the type `Cap`, `plafondSounds` for
    /// all others but wood.
    std::vector<std::string> plafondSounds, capSounds;

    const MinigameGameplaySettings& SettingsFor(const MinigameEnvironment& environment) const {
        return environment.customGameplaySettings ? *environment.customGameplaySettings
                                                  : defaultMinigameGameplaySettings;
    }
    /// Returns the steps of a run, with their cameras and covers. `isFinaleCovered`: the screen is covered between the
    /// last step and the finale.
    TableSettings Table(const MinigameEnvironment& environment, bool isFinaleCovered) const;
    Engine::SceneObject* RestoreResultObject(const QuonMinigames::MinigameEnvironment& environment,
                                             const IMinigameRestorableData& data) const override;

    void Describe(Base::Fields& f) override;
};

} // namespace QuonMinigames::Potter
