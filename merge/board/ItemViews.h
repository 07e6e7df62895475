#pragma once

#include "base/Curve.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "merge/rules/Board.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class Image;
class ParticleEffect;
class SortingGroup;
class SpriteRenderer;
class Text;
} // namespace Engine

namespace MergeGame {

/// Depth of views on the board: what is lower on the screen is in front.
struct CellOffset {
    static constexpr float SelectedObjectZ = -5, ObjectsZ = -0.1f, BlockerZ = -0.2f, LayerYStep = 0.3f,
                           LayerXStep = 0.05f;
    static Base::Vector3 ObjectPlace(const CellLogic& cell) { return Place(cell, ObjectsZ); }
    static Base::Vector3 BlockerPlace(const CellLogic& cell) { return Place(cell, BlockerZ); }

private:
    static Base::Vector3 Place(const CellLogic& cell, float z) {
        const Base::Vector2 center = cell.Center();
        return {center, center.x * LayerXStep + center.y * LayerYStep + z};
    }
};

/// Moments in which a view plays a movement of its own.
enum class Moment : std::uint8_t {
    Breathe, // an idle item; repeated
    Passive, // an idle item that is covered or disabled; repeated
    Idle,    // a generator that can be used; repeated
    Sleep,   // a piggy that is still hungry; repeated
    Badge,   // badges on an item; repeated
    Click,   // the item was tapped
    Nudge,   // a piggy was tapped, or fed but is still hungry
    Hint,    // hint that the item can be merged
    Flutter, // hint on the web over an item
    Hold,    // the player picks the item up
    Lower,   // the player lets go of the item, and it moves to its cell
    Land,    // the item was put down, or has arrived
    Appear,  // the next stage of a full piggy, or a restored item
    Fly,     // the item flies to its cell
    Soar,    // a special item flies to its cell
    Give,    // a generator creates an item
    Refuse,  // what the player tried is not possible
    Fill,    // a piggy is full, before its next stage appears
    Merge,   // the item was created by a merge, or uncovered
    Swallow, // the item is merged into another one
    Yield,   // the item makes room for its next stage
    Boost,   // the recharge of a generator has become shorter
    Emerge,  // a layer of the box over the item was removed, or its web
    Bought,  // the bubble of the item was opened
    Expire,  // the item disappears with its bubble
    Beg,     // a box can be opened; repeated
    Unlock,  // the lock of a box, before it opens
    Crumble, // a layer of a box or web is removed
    Vanish
};
ENUM_NAMES(Moment, Breathe, Passive, Idle, Sleep, Badge, Click, Nudge, Hint, Flutter, Hold, Lower, Land, Appear, Fly,
           Soar, Give, Refuse, Fill, Merge, Swallow, Yield, Boost, Emerge, Bought, Expire, Beg, Unlock, Crumble,
           Vanish);

/// Flight from one cell to another. Its height is set by Moment::Fly or Moment::Soar.
struct SpawnAnimationConfig {
    Dodi::TweenConfig MoveSetting{0.3f, "InOutSine"};
    Base::Curve DistanceToTimeScale{{{0, 1}}}; // speed factor over the distance as a fraction of the screen
    float SpawnFxDelay = 0.25f;                // seconds until the effect at the target; scaled, too

    void Describe(Base::Fields& f) { FIELDS(f, MoveSetting, DistanceToTimeScale, SpawnFxDelay); }
};

/// Movement to one side and back: some swings with decreasing strength, or a curve.
struct LeanAnimationConfig {
    float cells = 0.2f, seconds = 0.5f;
    int swings = 3;
    Base::Curve way; // replaces the swings; over the progress, from 0 to 1

    void Describe(Base::Fields& f) { FIELDS(f, cells, seconds, swings, way); }
};

/// Wave from an accelerator over all generators that it has reached.
struct AcceleratorActivateAnimationConfig {
    // Delay in seconds and offset in cells, over the distance from the accelerator in cells.
    Base::Curve DistanceToDelayCurve = Base::Curve::Linear(), DistanceToMoveOffset{{{0, 0.16f}}};
    bool MoveFromCenter = true; // false: straight up
    float seconds = 0.5f;
    int swings = 3;
    Base::Curve way; // like LeanAnimationConfig::way

    void Describe(Base::Fields& f) {
        FIELDS(f, DistanceToDelayCurve, DistanceToMoveOffset, MoveFromCenter, seconds, swings, way);
    }
};

/// Movement towards a target. LerpUpdate is the fraction of the remaining distance per second.
struct LerpFollowAnimationConfig {
    float LerpUpdate = 10;

    void Describe(Base::Fields& f) { FIELDS(f, LerpUpdate); }
};

/// All movements of views on the board.
class AnimationSetConfig final : public Engine::Config {
public:
    /// Curves over the progress, from 0 to 1; an empty one changes nothing. Views are scaled towards their lower end.
    struct Movement {
        float seconds = 0.3f;
        Base::Curve width, height, turn, lift;
        void Describe(Base::Fields& f);
    };
    std::map<Moment, Movement> Movements;

    /// Movement of the dragged item to the finger, and of a released one to its cell.
    LerpFollowAnimationConfig FingerFollow, ChangeCell;
    SpawnAnimationConfig Spawn, AlternativeSpawn; // the second one is for items with IsSpecial()
    /// Movement of an item into the one that it is merged with.
    Dodi::TweenConfig MergeSourceMove{0.12f, "OutQuad"};
    LeanAnimationConfig Hint{0.22f, 0.9f, 4}, HintBlocker{0.05f, 0.9f, 4};
    AcceleratorActivateAnimationConfig Accelerated;
    /// Seconds until the result of a merge appears.
    float NewObjectSpawnDelay = 0;
    /// Seconds until a recharged generator looks ready: its clock moves to the end first.
    float WakingSeconds = 0.7f;
    /// Seconds until an item is highlighted with which the dragged one would merge.
    float HighlightDelay = 0.06f;
    /// Width of the glow behind that item, in cells. A finger on the item must not hide it.
    float HighlightSize = 2;
    /// Fading of the marks below items that quests need.
    Dodi::TweenConfig OrderedMarkFade{0.3f, "OutQuad"};

    const Movement& At(Moment moment) const;
    void Describe(Base::Fields& f) override;
};

/// Parts and movements of a view for one skin of the board.
struct SkinViewData {
    MergeSkinType SkinType = MergeSkinType::Default;
    std::vector<Engine::Ref<Engine::SceneObject>> roots;
    std::shared_ptr<AnimationSetConfig> animator; // null: the usual movements
    void Describe(Base::Fields& f) { FIELDS(f, SkinType, roots, animator); }
};

/// Base class of views on the board: a picture with its shadow and its movements.
class PieceView : public Engine::Component {
public:
    void SetSprites(const std::string& sprite, const std::string& shadowSprite);
    /// Sets the alpha of all sprites, active or not, until the view is used for something else.
    void SetAlpha(float alpha);
    /// Puts the view in front of all others and high above its shadow, while it is dragged or flies.
    void SetRaised(bool raised);
    /// Also puts the view in front of the window around the board, until it is no longer raised.
    void LiftOverWindow() { Object().SetLayerOfTree(LayerOverWindow); }
    bool IsRaised() const { return isRaised; }

    /// Plays a movement instead of the current one. Without `seconds`, it takes its usual time.
    void Play(Moment moment, float delay = 0, float seconds = 0);
    float Seconds(Moment moment) const { return Animations().At(moment).seconds; }
    /// Moves the view by a tween, which replaces the last one.
    void Travel(Engine::Tween newTravel);
    void StopTravelling() { travelTween.Kill(); }
    /// Moves only the body of the view, so that the view itself can be moved at the same time.
    void Lean(Base::Vector2 direction, const LeanAnimationConfig& config, float delay = 0);
    void StopLeaning();
    /// Stops the movements of a hint.
    void StopHint();
    /// Plays a last movement, returns the object to the pool, and then calls `onGone`.
    void Leave(Moment moment = Moment::Vanish, float delay = 0, std::function<void()> onGone = {});
    /// Puts the view behind the one that replaces it.
    void StepBack();
    /// Sets the movements for views whose template has none of its own.
    void SetDefaultAnimations(const AnimationSetConfig& newDefault) { defaultAnimations = &newDefault; }
    bool HasAnimations() const { return skinAnimations || animations; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Destroyed() override;
    void ApplySkin(MergeSkinType skin);
    const AnimationSetConfig& Animations() const {
        return skinAnimations ? *skinAnimations : animations ? *animations : *defaultAnimations;
    }
    /// Moves the body. With a `strength` below 1, it stays nearer to its pose at rest.
    void ApplyMovement(const AnimationSetConfig::Movement& curves, float progress, float strength = 1);
    static void ApplyCurves(Engine::SceneObject& part, const AnimationSetConfig::Movement& curves, float progress,
                            Base::Vector3 restPosition, float strength = 1);
    /// Moves the shadow with the body.
    void LateUpdate() override;

    std::shared_ptr<AnimationSetConfig> animations;
    Engine::Ref<Engine::SceneObject> body;
    Engine::Ref<Engine::SpriteRenderer> picture, shadow;
    std::vector<Engine::Ref<Engine::SpriteRenderer>> mainSpriteRenderers, shadowSpriteRenderers; // show the same
    Engine::Ref<Engine::SortingGroup> group;
    Engine::Tween movement, travelTween, leanTween;
    Moment lastMoment = Moment::Breathe;
    float idleStrength = 0; // 0 after each movement

private:
    static constexpr int LayerOverWindow = 2; // has a camera of its own

    std::vector<SkinViewData> viewsData;
    const AnimationSetConfig* skinAnimations = nullptr; // of the current skin; null = the skin has none
    const AnimationSetConfig* defaultAnimations = nullptr;
    bool isRaised = false;
    float height = 0; // above its shadow: 0 on the board, 1 in the hand
    float lift = 0;   // height of the current pose
    Base::Vector2 leanOffset;
};

/// View of an item with its badges.
class ObjectView final : public PieceView {
public:
    /// Shows the present stage of the item. Templates of a stage may have parts for each state of a generator or a
    /// piggy; without them, the picture is darkened.
    void Show(const ObjectLogic& item);
    /// Must be called in each frame. Updates what changes all the time, such as the clock of a generator.
    void Refresh(const ObjectLogic& item);
    /// Shows how many of the wanted items a piggy has got, from 0 (none) to 1 (all).
    void ShowFeedingProgress(float progress);
    /// Highlights the item while the dragged one would merge with it.
    void SetHighlighted(bool highlighted);
    void BurstBubble();
    /// Moves the clock's hand to the progress of a recharge that has been shortened.
    void BoostClock(const TimedGeneratorAddon& resting);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void SetState(const ObjectLogic& item);
    /// True while the generator recharges, and for WakingSeconds after that (but not for a DelayedSpawnerAddon).
    bool IsResting(const ObjectLogic& item, bool isInactive);
    void UpdateClock(const TimedGeneratorAddon* resting);
    void PlayIdleMovement(const ObjectLogic& item, bool isReady, bool isPassive);

    float shownProgress = 0; // progress of the recharge as the clock shows it
    float secondsUntilReady = 0;
    bool isHighlighted = false;
    Engine::Tween clockTween, glowTween, burstTween;
    Engine::Ref<Engine::SceneObject> energy, clock, hand, crown, bubble, glow, meal, ready, sleep;
    Engine::Ref<Engine::Image> sector; // of the clock
    Engine::Ref<Engine::SceneObject> activeView, inactiveView, accumulatingView;
    std::vector<Engine::Ref<Engine::SpriteRenderer>> viewSpriteRenderers; // darkened with the picture
    std::vector<Engine::Ref<Engine::SceneObject>> indicators;             // hidden while the item is disabled or tinted
    Engine::Ref<Engine::Text> debugStageNumber;                           // counted from 1
    bool disableTimerOnInactive = false;
    // Speed of the clock's hand; duration and delay, in seconds, of its movement when a recharge has been shortened.
    float lerpFactor = 10, boostDuration = 0.3f, boostDelay = 0.15f;
    Engine::Ref<Engine::SceneObject> mealBottom, mealTop; // appear as a piggy gets more food
};

/// View of a box or web.
class BlockerView final : public PieceView {
public:
    /// Shows the present layer. A box with a level shows that number, and is highlighted when the level is reached.
    void Show(const BlockerLogic& blocker);
    /// Plays how the lock opens.
    void PlayUnlockAnimation();

    void Describe(Base::Fields& f) override;

private:
    void Beg(float interval, float delay);

    Engine::Ref<Engine::SceneObject> lock, openLock, light;
    Engine::Ref<Engine::Text> level;
};

} // namespace MergeGame
