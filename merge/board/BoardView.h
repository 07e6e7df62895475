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

/// View of the merge board. A cell is one unit wide, and the middle of the first one is at the position of this object.
class BoardView final : public Engine::Component {
public:
    void Show(BoardLogic& board, MergeControlLogic& control, TutorialHighlightLogic& hints);
    /// Must be called before the board is destroyed.
    void Clear();

    /// Returns null if the item has no view.
    ObjectView* ViewOf(const ObjectLogic& item) const;
    /// Marks the cells of items that quests need.
    void UpdateHighlighting(const std::vector<const CellLogic*>& cells);
    /// Raised when an item is handed in for a quest, with its position in the world.
    Base::Signal<const ObjectLogic&, Base::Vector3> HandedIn;
    /// Set by the window: lets an item fly from the stack to a position in the world, and then calls `onLanded`.
    std::function<void(const ObjectLogic& item, Base::Vector3 to, std::function<void()> onLanded)> bringFromStack;
    /// Raised when an item from the stack has arrived on the board.
    Base::Signal<const ObjectLogic&> Unpacked;
    /// Raised when a layer of a box or web breaks, with the config of that layer.
    Base::Signal<const ObjectBlockerStagesConfig::Stage&> Broken;

    /// Touch input of the board. Only valid after Show().
    UserControl& Finger() const { return *finger; }

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    template <class View>
    View& TakeFromPool(const View& source, Base::Vector3 position);
    /// Returns the template of a stage, or the usual one if the stage has none.
    template <class View>
    static const View& TemplateOf(std::map<std::string, std::shared_ptr<View>>& templates, const std::string& address,
                                  const View& defaultTemplate);
    ObjectView& CreateView(const ObjectLogic& item);

    void Add(ObjectLogic& item, const Arrival& arrival);
    void Change(ObjectLogic& item, ItemChange change);
    void Remove(ObjectLogic& item, const Departure& departure);
    void AddBlocker(const BlockerLogic& blocker);
    void ChangeBlocker(const BlockerLogic& blocker, int oldStage);
    void Fly(ObjectLogic& item, const Arrival& arrival);
    void BringFromStack(ObjectLogic& item);
    void Land(int id);
    /// Moves the view of an item from wherever it is to its cell, and then plays `arrival`.
    void Settle(ObjectLogic& item, Moment arrival = Moment::Land);
    void Lean(const ObjectLogic& item, const ObjectLogic& towards);
    /// Starts an effect of the template and returns it, or null if there is none with this name. A higher strength
    /// means more particles.
    Engine::SceneObject* BeginEffect(std::string_view name, Base::Vector2 position, float strength = 1);
    /// Plays an effect once.
    void Play(std::string_view effect, Base::Vector2 position, float strength = 1);
    /// Plays an effect over a box until EndBoxEffect() is called.
    void StartBoxEffect(const BlockerLogic& blocker);
    void EndBoxEffect(const CellLogic& cell);
    void ShowTiles();
    void FollowFinger();
    void Select(const ObjectLogic* item);

    BoardLogic* board = nullptr;
    MergeControlLogic* control = nullptr;
    Engine::Ref<UserControl> finger;
    Base::Connections boardConnections;
    std::map<int, Engine::Ref<ObjectView>> items; // by RuntimeId
    std::map<const CellLogic*, Engine::Ref<BlockerView>> blockers;
    std::map<const CellLogic*, Engine::Ref<Engine::SpriteRenderer>> marks;
    std::map<const CellLogic*, Engine::Ref<Engine::SceneObject>> boxEffects;
    std::map<std::string, std::shared_ptr<ObjectView>> stageTemplates; // templates of certain stages, by address
    std::map<std::string, std::shared_ptr<BlockerView>> blockerTemplates;
    float maxFingerDistance = 0; // largest distance between the dragged item and the finger
    Base::Vector2 waveCenter;    // position of the last accelerator
    int refusedItem = -1;        // RuntimeId of an item that plays Moment::Refuse when it has landed; -1 = none

    struct TilesSkin {
        MergeSkinType skinType = MergeSkinType::Default;
        std::vector<std::string> sheets;
        void Describe(Base::Fields& f) { FIELDS(f, skinType, sheets); }
    };
    std::vector<TilesSkin> tilesSkins;
    std::vector<std::string> defaultSheets;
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
