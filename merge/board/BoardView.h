#pragma once

#include "merge/board/ItemViews.h"
#include "merge/board/UserControl.h"

namespace Engine {
class BoxCollider2D;
}
namespace Puzzle::Match3 {
class ObjectPool;
class TilemapController;
} // namespace Puzzle::Match3

namespace MergeGame {

/// Shows a merge board and all that happens on it. A cell is a unit wide, and the first one stands where this object
/// does.
class BoardView final : public Engine::Component {
public:
    void Show(BoardLogic& board, MergeControlLogic& control, TutorialHighlightLogic& hints);
    /// The board is about to end.
    void Clear();

    /// None while the item is not to be seen.
    ObjectView* ViewOf(const ObjectLogic& item) const;
    /// Marks the cells of items that somebody has ordered.
    void UpdateHighlighting(const std::vector<const CellLogic*>& cells);
    /// An item leaves the board from this place in the world, for somebody who has ordered it.
    Base::Signal<const ObjectLogic&, Base::Vector3> HandedIn;
    /// Brings an item from the stack, which lies beside the board, to a place in the world, and says when it is there.
    std::function<void(const ObjectLogic& item, Base::Vector3 to, std::function<void()> landed)> bringFromStack;
    /// It is there.
    Base::Signal<const ObjectLogic&> Unpacked;
    /// A layer of a box or a web, which was like this, breaks before the player's eyes.
    Base::Signal<const ObjectBlockerStagesConfig::Stage&> Broken;

    /// Only while there is a board.
    UserControl& Finger() const { return *finger; }

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    template <class View>
    View& Make(const View& source, Base::Vector3 place);
    /// The template that a stage brings, or the usual one.
    template <class View>
    static const View& OwnView(std::map<std::string, std::shared_ptr<View>>& views, const std::string& address,
                               const View& usual);
    ObjectView& MakeView(const ObjectLogic& item);

    void Add(ObjectLogic& item, const Arrival& arrival);
    void Change(ObjectLogic& item, ItemChange change);
    void Remove(ObjectLogic& item, const Departure& departure);
    void AddBlocker(const BlockerLogic& blocker);
    void ChangeBlocker(const BlockerLogic& blocker, int oldStage);
    void Fly(ObjectLogic& item, const Arrival& arrival);
    void BringFromStack(ObjectLogic& item);
    void Land(int item);
    /// From wherever it is to its cell, where it does this.
    void Settle(ObjectLogic& item, Moment arrival = Moment::Land);
    void Lean(const ObjectLogic& item, const ObjectLogic& towards);
    /// One of the template's effects; none when it has none of that name. A stronger one has larger bursts.
    Engine::SceneObject* BeginEffect(std::string_view name, Base::Vector2 place, float strength = 1);
    /// It goes by itself.
    void Play(std::string_view effect, Base::Vector2 place, float strength = 1);
    /// The same, until somebody ends it.
    void PlayOver(const BlockerLogic& blocker);
    void EndOver(const CellLogic& cell);
    void ShowTiles();
    void FollowFinger();
    void Select(const ObjectLogic* item);

    BoardLogic* board = nullptr;
    MergeControlLogic* control = nullptr;
    Engine::Ref<UserControl> finger;
    Base::Connections news;
    std::map<int, Engine::Ref<ObjectView>> items; // by id
    std::map<const CellLogic*, Engine::Ref<BlockerView>> blockers;
    std::map<const CellLogic*, Engine::Ref<Engine::SpriteRenderer>> marks;
    std::map<const CellLogic*, Engine::Ref<Engine::SceneObject>> lasting; // effects over boxes
    std::map<std::string, std::shared_ptr<ObjectView>> ownViews;          // templates that stages bring, by address
    std::map<std::string, std::shared_ptr<BlockerView>> ownBlockers;
    float reach = 0;          // how far the held item may lag behind the finger
    Base::Vector2 waveCenter; // of the last accelerator
    int refused = -1;         // the item that shakes its head once it has landed

    struct TilesSkin {
        MergeSkinType skinType = MergeSkinType::Default;
        std::vector<std::string> sheets;
        void Describe(Base::Fields& f) { FIELDS(f, skinType, sheets); }
    };
    std::vector<TilesSkin> tilesSkins;
    std::vector<std::string> usualSheets;
    std::shared_ptr<AnimationSetConfig> animations;
    Engine::Ref<Engine::Camera> camera;
    Engine::Ref<Puzzle::Match3::TilemapController> tiles;
    Engine::Ref<Engine::BoxCollider2D> touchArea;
    Engine::Ref<Puzzle::Match3::ObjectPool> pool;
    Engine::Ref<Engine::SceneObject> selection;
    Engine::Ref<ObjectView> item; // templates
    Engine::Ref<BlockerView> blocker;
    Engine::Ref<Engine::SpriteRenderer> mark;
    Engine::Ref<Engine::SceneObject> effects;
};

} // namespace MergeGame
