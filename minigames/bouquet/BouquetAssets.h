#pragma once

#include "base/Curve.h"
#include "engine/drawing/Sprite.h"
#include "minigames/bouquet/FlowerAsset.h"
#include "minigames/framework/QualityFPSHelper.h"
#include "minigames/framework/TableController.h"
#include "minigames/pottery/PotterAssets.h"
#include "minigames/pottery/SculptingSettings.h"

namespace QuonMinigames::Florist {

/// Group of similar flowers, for which there is one button.
struct FlowerGroup {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    std::vector<std::shared_ptr<FlowerDesign>> flowerAssets;
    /// A random one plays for each new flower.
    std::vector<std::string> sounds{"minigames/Flower1"};
    /// Index in the config, whatever the order of the buttons is.
    int number = 0;
    void Loaded() { std::erase(flowerAssets, nullptr); } // the log has the missing ones
    void Describe(Base::Fields& f) { FIELDS(f, id, icon, flowerAssets, sounds); }
};

/// Shape of a bouquet in a vase: how much higher and wider it is than it was bound, and how much more its flowers lean.
/// 0 = the same, 1 = twice as much.
struct BouquetStateParametres {
    float Height = 0, Width = 0, Rotation = 0;
    void Describe(Base::Fields& f) { FIELDS(f, Height, Width, Rotation); }
};

/// Shadow on the table.
struct VaseShadow {
    /// Width in relation to the vase, and length in relation to the width.
    float width = 1.5f, length = 1.2f;
    float strength = 0.8f;
    void Describe(Base::Fields& f) { FIELDS(f, width, length, strength); }
};

struct VaseAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    Potter::Contour contour;
    Potter::FinalPotMaterialAsset surface;
    BouquetStateParametres bouquet;
    /// Shadows on the table, during the work and in the light of the finale.
    VaseShadow gameplayShadow, finalizationShadow{.length = 1.7f, .strength = 0.95f};
    /// Distance from the rim down to the place where the bouquet is bound.
    float depth = 0.06f;
    void Describe(Base::Fields& f);
};

/// Animation of a bouquet's shape when the vase changes. `course`: from the old shape (0) to the new one (1), over
/// seconds.
struct Transition {
    std::string StartVase, EndVase; // ids; empty = no vase
    /// Clip that animates `Height`, `Width` and `Rotation` of the BouquetAsset; none = all three follow `course`.
    std::shared_ptr<const Engine::Clip> TransitionAnimation;
    Base::Curve course = Base::Curve({{0, 0, 0, 0}, {0.32f, 1.12f, 0, 0}, {0.6f, 1, 0, 0}});
    void Describe(Base::Fields& f) { FIELDS(f, StartVase, EndVase, TransitionAnimation, course); }
};

/// Twigs that alternate in the slots between the flowers. A null entry leaves its slots empty.
struct DecorVariant {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    std::vector<std::shared_ptr<FlowerDesign>> decorObjects;
    void Describe(Base::Fields& f) { FIELDS(f, id, icon, decorObjects); }
};

/// Ring of slots around the axis of the bouquet. Rings are listed from the middle outwards. Angles are in degrees.
struct Orbit {
    int count = 6;
    float radius = 0.03f, height = 0, lean = 20, turn = 0;
    bool isDecor = false;
    void Describe(Base::Fields& f) { FIELDS(f, count, radius, height, lean, turn, isDecor); }
};

/// Speed of a drag, and chance that it shakes petals off.
struct DragThresholdForPetalParticle {
    float Threshold = 0, ChanceOfEmit = 0;
    void Describe(Base::Fields& f) { FIELDS(f, Threshold, ChanceOfEmit); }
};

/// Settings of the table that apply for some seconds.
struct FloristRotorConfig : RotorConfig {
    float timeOfActionConfig = 0.6f;
    void Describe(Base::Fields& f) {
        RotorConfig::Describe(f);
        FIELDS(f, timeOfActionConfig);
    }
};

/// How a bouquet is bound. Times are in seconds.
struct MinigameGameplaySettings {
    int minFlowersAmountForNextStage = 3, unremovableFlowersCount = 1;
    /// Number of flowers of each group that are there from the start.
    std::vector<int> startFlowers;
    bool willGoToNextStateIfBouquetIsFull = true;
    /// Seconds until a button that is held repeats its action, over the number of repeats. `…OnPressDown`: the first
    /// action comes at once; otherwise only after the first of these pauses.
    Base::Curve addFlowersTimingCurve = Base::Curve::Linear({0, 0.7f}, {4, 0.35f});
    Base::Curve removeFlowersTimingCurve = Base::Curve::Linear({0, 0.6f}, {4, 0.25f});
    bool addFlowerOnPressDown = false, removeFlowerOnPressDown = false;
    // Control point of the curve on which a flower flies into the bouquet. It lies `amplitudeBezier` units outside of
    // the slot. For slots at the back it is moved to the side, until it is `bezierPointBound` half turns away from the
    // back: so the flower flies around the bouquet, not through it.
    float bezierPointBound = 0.5f, amplitudeBezier = 0.3f;
    float gameplayFlyFlowerDuration = 1, timelapseFlyFlowerDuration = 1;
    Base::Curve gameplayFlyFlowerMovingCurve = Base::Curve::EaseInOut();
    Base::Curve gameplayFlyFlowerRotationCurve = Base::Curve::EaseInOut();
    /// Range of the random delay before a slot moves after a change of the vase.
    float minDelayBeforeChangePosition = 0, maxDelayBeforeChangePosition = 0;
    float speedOfMovingBouquetItems = 1;
    /// Delay before a flower that makes room moves to its new slot.
    float delayBeforeSettingBouquetItem = 0;
    /// `isOptimization`: with the first vase, flowers move outwards into free slots in about the same direction; after
    /// the timelapse they always do. `rangeOptimization`: smallest cosine between both directions.
    bool isOptimization = false;
    float rangeOptimization = 0.75f;
    float pushFlowersForce = 100, pushFlowersRadius = 0.1f;
    /// Force with which a new flower pushes its neighbours, over the seconds since its arrival.
    Base::Curve pushFlowersForceChanging = Base::Curve::Linear({0, 12}, {0.18f, 0});
    float openingFlowersProcessTime = 1;
    /// Each entry says when a device is too slow for the current level of detail; the flowers then get simpler by one
    /// step.
    std::vector<QualityFPSHelper::Settings> lods{{.FramesThreshold = 20}, {.FramesThreshold = 40, .MinFPS = 24}};
    // Falling petals: how many can fall at a time, and range of the pause after each.
    int amountPermissionControllers = 0;
    float minBlockPermissionTime = 0.9f, maxBlockPermissionTime = 2.1f;
    float showPetalsParticleStartSpeed = 0.6f;
    DragThresholdForPetalParticle lowThreshold, highThreshold;
    /// The table turns faster after a flower was added or removed, and after a change of the vase.
    FloristRotorConfig addRemoveFlowerRotorConfig{{.DefaultSpeed = 1.2f, .Sensitivity = 0.0016f}};
    FloristRotorConfig changeVaseRotorConfig{{.DefaultSpeed = 2.2f, .Sensitivity = 0.0016f}};
    SwayConfig stems;
    /// Seconds between two flowers of the timelapse, over the number of flowers so far.
    Base::Curve timelapseAddFlowersTimingCurve = Base::Curve({{0, 0.3f, 0, 0}, {6, 0.1f, 0, 0}, {18, 0.07f, 0, 0}});
    Base::Curve timelapseFlyFlowerMovingCurve = Base::Curve::EaseInOut();
    Base::Curve timelapseFlyFlowerRotationCurve = Base::Curve::EaseInOut();
    /// True: in the timelapse, flowers come from the middle outwards, not in the order in which the player added them.
    bool fillBySpiral = true;
    /// Progress over seconds with which the gleam of finished flowers appears and disappears.
    Base::Curve mcapTransitionCurve = Base::Curve::EaseInOut({0, 0}, {1.2f, 1});
    /// Animation of the finished bouquet; none = as in TableSettings.
    std::shared_ptr<const Engine::Clip> finalAnimationClip;

    void Describe(Base::Fields& f);
};

/// Describes what a bouquet can be made of: flowers, twigs and vases.
class MinigameEnvironment final : public QuonMinigames::MinigameEnvironment {
public:
    std::vector<FlowerGroup> flowerGroups;
    /// Groups that have a button, in the order of the buttons. 1 is the first group of `flowerGroups`. Empty = all, as
    /// they are listed.
    std::vector<int> flowersOrder;
    std::vector<DecorVariant> decorVariants;
    std::vector<VaseAsset> vases;
    /// Replace the default transition between certain vases.
    std::vector<Transition> transitions;
    std::vector<Orbit> orbits;
    bool isDecorationStateSkippable = true, isTimelapseStateSkippable = true, isChoosingVaseStateSkippable = false;
    std::optional<MinigameGameplaySettings> customGameplaySettings;

    /// Returns the index of the button for the group with this `number`; -1 = it has none.
    int ButtonOf(int number) const;

    void Loaded() override;
    Base::Result<> Check() const override;
    void Describe(Base::Fields& f) override;
};

/// Finished bouquet, slot by slot.
class MinigameRestorableData final : public IMinigameRestorableData {
public:
    static constexpr int Empty = -1;
    /// Content of a slot. A twig has no group; `flower` is its index in the variant.
    struct SlotContent {
        int group = Empty, flower = Empty;
        StemBend bend;
    };
    std::vector<SlotContent> slots;
    int VaseIndex = 0, DecorIndex = Empty;
};

class MinigameConfig final : public QuonMinigames::MinigameConfig {
public:
    TableSettings table;
    MinigameGameplaySettings defaultMinigameGameplaySettings;
    /// Sounds of the vases, by index.
    std::vector<std::string> vaseSounds;
    /// Plays when the player presses "revert", in addition to the sound of the button; may be empty.
    std::string undoSound;
    /// Animations with which a vase appears and disappears; what follows waits for their end. None = the vase grows and
    /// shrinks.
    std::shared_ptr<const Engine::Clip> showVaseAnimationClip, hideVaseAnimationClip;
    /// The same for a vase that replaces another one; none = as above.
    std::shared_ptr<const Engine::Clip> changeInAnimationClip, changeOutAnimationClip;

    const MinigameGameplaySettings& SettingsFor(const MinigameEnvironment& environment) const {
        return environment.customGameplaySettings ? *environment.customGameplaySettings
                                                  : defaultMinigameGameplaySettings;
    }
    Engine::SceneObject* RestoreResultObject(const QuonMinigames::MinigameEnvironment& environment,
                                             const IMinigameRestorableData& data) const override;
    void Describe(Base::Fields& f) override;
};

} // namespace QuonMinigames::Florist
