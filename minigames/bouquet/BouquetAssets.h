#pragma once

#include "base/Curve.h"
#include "engine/drawing/Sprite.h"
#include "minigames/bouquet/FlowerAsset.h"
#include "minigames/framework/QualityFPSHelper.h"
#include "minigames/framework/TableController.h"
#include "minigames/pottery/PotterAssets.h"
#include "minigames/pottery/SculptingSettings.h"

namespace QuonMinigames::Florist {

/// A kind of flowers behind one button.
struct FlowerGroup {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    std::vector<std::shared_ptr<FlowerDesign>> flowerAssets;
    /// One of them when a flower comes.
    std::vector<std::string> sounds{"minigames/Flower1"};
    /// Its place in the list, from 0 on, wherever its button stands.
    int number = 0;
    void Loaded() { std::erase(flowerAssets, nullptr); } // the log says which are missing
    void Describe(Base::Fields& f) { FIELDS(f, id, icon, flowerAssets, sounds); }
};

/// How a bouquet spreads in a vase: by how much its places move up and out, and how far they lean; 0 is as it was
/// bound.
struct BouquetStateParametres {
    float Height = 0, Width = 0, Rotation = 0;
    void Describe(Base::Fields& f) { FIELDS(f, Height, Width, Rotation); }
};

/// How a shadow lies on the table.
struct VaseShadow {
    /// By how much it is wider than what throws it, and longer than wide.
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
    /// What it throws on the table while the bouquet is made, and in the light of the finale.
    VaseShadow gameplayShadow, finalizationShadow{.length = 1.7f, .strength = 0.95f};
    /// How deep below the rim the bouquet is bound.
    float depth = 0.06f;
    void Describe(Base::Fields& f);
};

/// How a bouquet changes from one vase to another: from its old shape, 0, to the new one, 1.
struct Transition {
    std::string StartVase, EndVase; // empty: none
    /// Moves its `Height`, `Width` and `Rotation`, each in its own way; none: all three go along the course.
    std::shared_ptr<const Engine::Clip> TransitionAnimation;
    Base::Curve course = Base::Curve({{0, 0, 0, 0}, {0.32f, 1.12f, 0, 0}, {0.6f, 1, 0, 0}});
    void Describe(Base::Fields& f) { FIELDS(f, StartVase, EndVase, TransitionAnimation, course); }
};

/// Twigs that are put between the flowers, in turn. Where there is none, the place stays empty.
struct DecorVariant {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    std::vector<std::shared_ptr<FlowerDesign>> decorObjects;
    void Describe(Base::Fields& f) { FIELDS(f, id, icon, decorObjects); }
};

/// A ring of places around the axis of the bouquet, from the middle outwards.
struct Orbit {
    int count = 6;
    float radius = 0.03f, height = 0, lean = 20, turn = 0;
    bool isDecor = false;
    void Describe(Base::Fields& f) { FIELDS(f, count, radius, height, lean, turn, isDecor); }
};

/// From which drag on petals may fall, and how likely that is.
struct DragThresholdForPetalParticle {
    float Threshold = 0, ChanceOfEmit = 0;
    void Describe(Base::Fields& f) { FIELDS(f, Threshold, ChanceOfEmit); }
};

/// The table runs like that for a moment.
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
    /// Flowers of each kind that are there from the start.
    std::vector<int> startFlowers;
    bool willGoToNextStateIfBouquetIsFull = true;
    /// How long a button is held until it does its work again, by how often it has done so; and whether it begins when
    /// it is pressed, not when it is let go.
    Base::Curve addFlowersTimingCurve = Base::Curve::Linear({0, 0.7f}, {4, 0.35f});
    Base::Curve removeFlowersTimingCurve = Base::Curve::Linear({0, 0.6f}, {4, 0.25f});
    bool addFlowerOnPressDown = false, removeFlowerOnPressDown = false;
    // The way of a flower into the bouquet: how far it swings out to the side, and at least how far round, in half
    // turns.
    float bezierPointBound = 0.5f, amplitudeBezier = 0.3f;
    float gameplayFlyFlowerDuration = 1, timelapseFlyFlowerDuration = 1;
    Base::Curve gameplayFlyFlowerMovingCurve = Base::Curve::EaseInOut();
    Base::Curve gameplayFlyFlowerRotationCurve = Base::Curve::EaseInOut();
    /// Each place waits so long before it moves with a new vase.
    float minDelayBeforeChangePosition = 0, maxDelayBeforeChangePosition = 0;
    float speedOfMovingBouquetItems = 1;
    /// What has just been put into a place rests so long before it glides there.
    float delayBeforeSettingBouquetItem = 0;
    /// Flowers spread to free places in about the same direction: the least cosine between both.
    bool isOptimization = false;
    float rangeOptimization = 0.75f;
    float pushFlowersForce = 100, pushFlowersRadius = 0.1f;
    /// A flower that comes pushes the others for as long as this lasts.
    Base::Curve pushFlowersForceChanging = Base::Curve::Linear({0, 12}, {0.18f, 0});
    float openingFlowersProcessTime = 1;
    /// Flowers get simpler, step by step, on a device that does not keep up.
    std::vector<QualityFPSHelper::Settings> lods{{.FramesThreshold = 20}, {.FramesThreshold = 40, .MinFPS = 24}};
    // Falling petals: so many at a time, each followed by a pause.
    int amountPermissionControllers = 0;
    float minBlockPermissionTime = 0.9f, maxBlockPermissionTime = 2.1f;
    float showPetalsParticleStartSpeed = 0.6f;
    DragThresholdForPetalParticle lowThreshold, highThreshold;
    /// The table runs faster when a flower comes, and with a new vase.
    FloristRotorConfig addRemoveFlowerRotorConfig{{.DefaultSpeed = 1.2f, .Sensitivity = 0.0016f}};
    FloristRotorConfig changeVaseRotorConfig{{.DefaultSpeed = 2.2f, .Sensitivity = 0.0016f}};
    SwayConfig stems;
    /// How long the timelapse waits for the next flower, by how many have come.
    Base::Curve timelapseAddFlowersTimingCurve = Base::Curve({{0, 0.3f, 0, 0}, {6, 0.1f, 0, 0}, {18, 0.07f, 0, 0}});
    Base::Curve timelapseFlyFlowerMovingCurve = Base::Curve::EaseInOut();
    Base::Curve timelapseFlyFlowerRotationCurve = Base::Curve::EaseInOut();
    /// They come from the middle outwards, not in the order in which they were put in.
    bool fillBySpiral = true;
    /// How the gleam of finished flowers comes, and how it goes again, by seconds.
    Base::Curve mcapTransitionCurve = Base::Curve::EaseInOut({0, 0}, {1.2f, 1});
    /// How the place where the finished bouquet stands moves; none: as usual.
    std::shared_ptr<const Engine::Clip> finalAnimationClip;

    void Describe(Base::Fields& f);
};

/// What a bouquet can be bound of.
class MinigameEnvironment final : public QuonMinigames::MinigameEnvironment {
public:
    std::vector<FlowerGroup> flowerGroups;
    /// Their numbers in the list, from 1 on, in the order of their buttons; none: as they are listed.
    std::vector<int> flowersOrder;
    std::vector<DecorVariant> decorVariants;
    std::vector<VaseAsset> vases;
    /// Of pairs that differ from the others.
    std::vector<Transition> transitions;
    std::vector<Orbit> orbits;
    bool isDecorationStateSkippable = true, isTimelapseStateSkippable = true, isChoosingVaseStateSkippable = false;
    std::optional<MinigameGameplaySettings> customGameplaySettings;

    /// Where the button of the group with this number stands; -1: it has none.
    int ButtonOf(int number) const;

    void Loaded() override;
    Base::Result<> Check() const override;
    void Describe(Base::Fields& f) override;
};

/// The finished bouquet, place by place.
class MinigameRestorableData final : public IMinigameRestorableData {
public:
    static constexpr int Empty = -1;
    /// A twig is one of its variant, of no group.
    struct Place {
        int group = Empty, flower = Empty;
        StemBend bend;
    };
    std::vector<Place> places;
    int VaseIndex = 0, DecorIndex = Empty;
};

class MinigameConfig final : public QuonMinigames::MinigameConfig {
public:
    TableSettings table;
    MinigameGameplaySettings defaultMinigameGameplaySettings;
    /// What is heard with the first vase of the row, the second one, and so on.
    std::vector<std::string> vaseSounds;
    /// Heard when he presses the button that leads back, besides its own sound; empty: nothing.
    std::string undoSound;
    /// How a vase comes and goes, and for how long what follows waits; none: it grows and shrinks.
    std::shared_ptr<const Engine::Clip> showVaseAnimationClip, hideVaseAnimationClip;
    /// The same where one takes the place of another; none: as always.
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
