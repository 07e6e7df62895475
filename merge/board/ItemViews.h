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

/// How deep things of the board lie: what stands lower on the screen is in front.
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

/// When a piece moves by itself.
enum class Moment : std::uint8_t {
    Breathe, // nothing happens; again and again
    Passive, // the same, under a web or while a tutorial has switched it off
    Idle,    // a generator that has something to give; again and again
    Sleep,   // a piggy that is still hungry; again and again
    Badge,   // what is pinned to an item; again and again
    Click,   // it is tapped
    Nudge,   // the same, for a sleeping piggy; also when it has eaten, and is still hungry
    Hint,    // it is pointed out
    Flutter, // the same, for the web over it
    Hold,    // it is picked up
    Land,    // and put down, has come flying, or is there again
    Appear,  // a piggy that has eaten all is another one
    Fly,     // it comes out of something
    Soar,    // the same, for what is rare
    Give,    // something comes out of it
    Refuse,  // nothing can come out of it
    Fill,    // a piggy that has eaten all, before it is another one
    Merge,   // two have become this one, or what covered it has gone
    Swallow, // it goes into another one
    Yield,   // it makes room for what it has become
    Boost,   // its rest has become shorter
    Emerge,  // a layer of the box over it has gone
    Bought,  // out of its bubble
    Expire,  // it goes with its bubble
    Beg,     // a box that can be opened
    Unlock,  // its lock, before it opens
    Crumble, // a layer of a box or a web has gone
    Vanish
};
ENUM_NAMES(Moment, Breathe, Passive, Idle, Sleep, Badge, Click, Nudge, Hint, Flutter, Hold, Land, Appear, Fly, Soar,
           Give, Refuse, Fill, Merge, Swallow, Yield, Boost, Emerge, Bought, Expire, Beg, Unlock, Crumble, Vanish);

/// From one cell to another. How high it flies is said by its movement.
struct SpawnAnimationConfig {
    Dodi::TweenConfig MoveSetting{0.3f, "InOutSine"};
    Base::Curve DistanceToTimeScale{{{0, 1}}}; // how many times as fast it is, over shares of the screen
    float SpawnFxDelay = 0.25f;                // seconds until it sparkles where it will land; scaled, too

    void Describe(Base::Fields& f) { FIELDS(f, MoveSetting, DistanceToTimeScale, SpawnFxDelay); }
};

/// Somewhere and back, with less and less strength, or along a curve of its own.
struct LeanAnimationConfig {
    float cells = 0.2f, seconds = 0.5f;
    int swings = 3;
    Base::Curve way; // in place of the swings, over shares of the time

    void Describe(Base::Fields& f) { FIELDS(f, cells, seconds, swings, way); }
};

/// A wave that goes out from an accelerator over all generators that it has reached.
struct AcceleratorActivateAnimationConfig {
    // Over cells from the accelerator.
    Base::Curve DistanceToDelayCurve = Base::Curve::Linear(), DistanceToMoveOffset{{{0, 0.16f}}};
    bool MoveFromCenter = true; // else straight up
    float seconds = 0.5f;
    int swings = 3;
    Base::Curve way; // as of what leans

    void Describe(Base::Fields& f) {
        FIELDS(f, DistanceToDelayCurve, DistanceToMoveOffset, MoveFromCenter, seconds, swings, way);
    }
};

/// Always nearer, by so many shares of the rest in a second.
struct LerpFollowAnimationConfig {
    float LerpUpdate = 10;

    void Describe(Base::Fields& f) { FIELDS(f, LerpUpdate); }
};

/// How the pieces of the board move.
class AnimationSetConfig final : public Engine::Config {
public:
    /// Curves over shares of the time; one that is left out changes nothing. Pieces are squashed towards their feet.
    struct Movement {
        float seconds = 0.3f;
        Base::Curve width, height, turn, lift;
        void Describe(Base::Fields& f);
    };
    std::map<Moment, Movement> Movements;

    /// Of the held item to the finger, and of one to its cell.
    LerpFollowAnimationConfig FingerFollow, ChangeCell;
    SpawnAnimationConfig Spawn, AlternativeSpawn;
    /// Of the item that goes into its twin.
    Dodi::TweenConfig MergeSourceMove{0.12f, "OutQuad"};
    LeanAnimationConfig Hint{0.22f, 0.9f, 4}, HintBlocker{0.05f, 0.9f, 4};
    AcceleratorActivateAnimationConfig Accelerated;
    /// Until what a merge makes comes, in seconds.
    float NewObjectSpawnDelay = 0;
    /// Until a generator that has rested is awake: its clock is seen to run full.
    float WakingSeconds = 0.7f;
    /// Until an item that the held one would merge with lights up.
    float HighlightDelay = 0.06f;
    /// Of the mark under an item that somebody has ordered, when it comes and when it goes.
    Dodi::TweenConfig OrderedMarkFade{0.3f, "OutQuad"};

    const Movement& At(Moment moment) const;
    void Describe(Base::Fields& f) override;
};

/// What a view has only while the board wears a skin.
struct SkinViewData {
    MergeSkinType SkinType = MergeSkinType::Default;
    std::vector<Engine::Ref<Engine::SceneObject>> roots;
    std::shared_ptr<AnimationSetConfig> animator; // none: it moves as usual
    void Describe(Base::Fields& f) { FIELDS(f, SkinType, roots, animator); }
};

/// Something that stands on the board: a picture that can be squashed while it stands or flies.
class PieceView : public Engine::Component {
public:
    void SetPicture(const std::string& sprite, const std::string& itsShadow);
    /// In front of all others, and high above its shadow, for as long as it is held or flies.
    void SetRaised(bool raised);
    bool IsRaised() const { return isRaised; }

    /// In place of the movement that was under way. Without `seconds` it takes its usual time.
    void Play(Moment moment, float delay = 0, float seconds = 0);
    float Seconds(Moment moment) const { return Animations().At(moment).seconds; }
    /// Changes its place, in place of the way that it was on.
    void Travel(Engine::Tween newWay);
    void StopTravelling() { way.Kill(); }
    /// Only its body does: whoever wants to move the piece meanwhile can.
    void Lean(Base::Vector2 direction, const LeanAnimationConfig& how, float delay = 0);
    void StopLeaning();
    /// It is not pointed out any more.
    void StopHint();
    /// Goes back to the pool at the end of the movement, and says so.
    void Leave(Moment moment = Moment::Vanish, float delay = 0, std::function<void()> onGone = {});
    /// Behind the one that takes its place.
    void StepBack();
    /// One whose template has no movements of its own moves as all others of the board do.
    void SetUsualAnimations(const AnimationSetConfig& usual) { usualAnimations = &usual; }
    bool HasAnimations() const { return ownAnimations || animations; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Destroyed() override;
    void Wear(MergeSkinType skin);
    const AnimationSetConfig& Animations() const {
        return ownAnimations ? *ownAnimations : animations ? *animations : *usualAnimations;
    }
    void Pose(const AnimationSetConfig::Movement& its, float share);
    static void Place(Engine::SceneObject& part, const AnimationSetConfig::Movement& its, float share,
                      Base::Vector3 home);
    /// The shadow comes along.
    void LateUpdate() override;

    std::shared_ptr<AnimationSetConfig> animations;
    Engine::Ref<Engine::SceneObject> body;
    Engine::Ref<Engine::SpriteRenderer> picture, shadow;
    std::vector<Engine::Ref<Engine::SpriteRenderer>> mainSpriteRenderers, shadowSpriteRenderers; // show the same
    Engine::Ref<Engine::SortingGroup> group;
    Engine::Tween movement, way, leaning;

private:
    std::vector<SkinViewData> viewsData;
    const AnimationSetConfig* ownAnimations = nullptr; // of the skin that it wears
    const AnimationSetConfig* usualAnimations = nullptr;
    Moment last = Moment::Breathe; // that it was told to play
    bool isRaised = false;
    float height = 0; // above its shadow: 0 on the board, 1 in the hand
    float lift = 0;   // of its pose
    Base::Vector2 lean;
};

/// An item with its badges.
class ObjectView final : public PieceView {
public:
    /// Shows the stage that the item has now. Templates of a stage may have parts for each state of a generator or a
    /// piggy; without them the one picture becomes dull.
    void Show(const ObjectLogic& item);
    /// What changes all the time: the clock of a generator, and whether something lies over the item.
    void Refresh(const ObjectLogic& item);
    /// How much of what it wants a piggy has got, from 0 to 1.
    void ShowMeal(float share);
    /// It would merge with the item that is held.
    void SetHighlighted(bool highlighted);
    void BurstBubble();
    /// The clock's hand catches up with a rest that has become shorter.
    void BoostClock(const TimedGeneratorAddon& resting);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void SetState(const ObjectLogic& item);
    /// Also while it wakes up.
    bool IsResting(const ObjectLogic& item, bool isInactive);
    void ShowRest(const TimedGeneratorAddon* resting);
    void Breathe(const ObjectLogic& item, bool isReady, bool isPassive);

    float shownProgress = 0; // of the rest: the clock's hand follows it
    float wakingFor = 0;     // seconds that are left of it
    bool isLit = false;
    Engine::Tween clockHand, glowing, bursting;
    Engine::Ref<Engine::SceneObject> energy, clock, hand, crown, bubble, glow, meal, ready, sleep;
    Engine::Ref<Engine::Image> sector; // of the clock
    Engine::Ref<Engine::SceneObject> activeView, inactiveView, accumulatingView;
    std::vector<Engine::Ref<Engine::SpriteRenderer>> viewSpriteRenderers; // become dull with the picture
    std::vector<Engine::Ref<Engine::SceneObject>> indicators;             // badges that are there unless it is dull
    Engine::Ref<Engine::Text> debugStageNumber;                           // counted from 1
    bool disableTimerOnInactive = false;
    // How fast the clock's hand follows, and how it catches up with a rest that has become shorter: seconds.
    float lerpFactor = 10, boostDuration = 0.3f, boostDelay = 0.15f;
    Engine::Ref<Engine::SceneObject> mealBottom, mealTop; // how much a piggy has got
};

/// A box or a web.
class BlockerView final : public PieceView {
public:
    /// One that waits for a level says for which, and asks to be opened when it has come.
    void Show(const BlockerLogic& blocker);
    /// Its lock springs open.
    void PlayUnlockAnimation();

    void Describe(Base::Fields& f) override;

private:
    void Beg(float interval, float delay);

    Engine::Ref<Engine::SceneObject> lock, openLock, light;
    Engine::Ref<Engine::Text> level;
};

} // namespace MergeGame
