#pragma once

#include "base/Curve.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "merge/rules/Board.h"

namespace Engine {
class ParticleEffect;
class SortingGroup;
class SpriteRenderer;
class Text;
} // namespace Engine

namespace MergeGame {

class TimedGeneratorAddon;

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
    Idle,    // a generator that has something to give; again and again
    Click,   // it is tapped, or pointed out
    Hold,    // it is picked up
    Land,    // and put down, or has come flying
    Appear,  // it is there all at once
    Fly,     // it comes out of something
    Give,    // something comes out of it
    Refuse,  // nothing can come out of it
    Merge,   // two have become this one
    Swallow, // it goes into another one
    HandIn,  // it goes to who has ordered it
    Boost,   // its rest is shorter, or over
    Free,    // what covered it has gone
    Beg,     // a box that can be opened; again and again
    Vanish
};
ENUM_NAMES(Moment, Idle, Click, Hold, Land, Appear, Fly, Give, Refuse, Merge, Swallow, HandIn, Boost, Free, Beg,
           Vanish);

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

    const Movement& At(Moment moment) const;
    void Describe(Base::Fields& f) override { f("Movements", Movements); }
};

/// Something that stands on the board: a picture that can be squashed while it stands or flies.
class PieceView : public Engine::Component {
public:
    void SetPicture(const std::string& sprite);
    /// In front of all others for as long as it is held or flies.
    void SetRaised(bool raised);

    /// In place of the movement that was under way.
    void Play(Moment moment, float delay = 0);
    float Seconds(Moment moment) const { return animations->At(moment).seconds; }
    /// Goes back to the pool at the end of the movement.
    void Leave(Moment moment = Moment::Vanish);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Destroyed() override { movement.Kill(); }
    void Pose(const AnimationSetConfig::Movement& its, float share);

    std::shared_ptr<AnimationSetConfig> animations;
    Engine::Ref<Engine::SceneObject> body;
    Engine::Ref<Engine::SpriteRenderer> picture;
    Engine::Ref<Engine::SortingGroup> group;
    Engine::Tween movement;
};

/// An item with its badges.
class ObjectView final : public PieceView {
public:
    /// Shows the stage that the item has now.
    void Show(const ObjectLogic& item);
    /// What changes all the time: the clock of a generator, and whether something lies over the item.
    void Refresh(const ObjectLogic& item);
    /// It would merge with the item that is held.
    void SetHighlighted(bool highlighted);
    void BurstBubble();
    /// A piggy says what it still wants.
    void SetTalking(const ObjectLogic& piggy, bool talking);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void ShowRest(const TimedGeneratorAddon* resting);
    void Breathe(bool isBreathing);

    float shownProgress = 0; // of the rest: the clock's hand follows it
    bool isIdling = false;
    Engine::Ref<Engine::SceneObject> energy, clock, hand, crown, bubble, glow, meal, ready;
    Engine::Ref<Engine::SpriteRenderer> mealBar; // how much a piggy has got
    Engine::Ref<Engine::SceneObject> speech;
    Engine::Ref<Engine::SpriteRenderer> firstWish, secondWish;
};

/// A box or a web.
class BlockerView final : public PieceView {
public:
    /// One that waits for a level says for which, and asks to be opened when it has come.
    void Show(const BlockerLogic& blocker);

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::SceneObject> lock, light;
    Engine::Ref<Engine::Text> level;
};

} // namespace MergeGame
