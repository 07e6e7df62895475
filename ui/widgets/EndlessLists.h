#pragma once

#include "base/Signal.h"
#include "engine/scene/Component.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"

#include <vector>

namespace Dodi {

/// List of any length, with items of one size, in a scroll view. There are only a few more views than can be seen: a
/// view that leaves the visible part shows another item.
class InfinityScroll final : public Engine::Component {
public:
    /// Raised when a view has to show the item with this number.
    Base::Signal<int, Engine::SceneObject&> OnItemChanged;

    void Init(Engine::SceneObject& newItemPrefab) { itemPrefab = &newItemPrefab; }
    /// Both show a list with so many items: from its start, or from its end.
    void InitItemsViews(int size);
    void ReverseInitItemsViews(int size);
    /// Scrolls to an item of the present list: 0 is the start, the last one the end.
    void InitItemsAtPlaceViews(int item);
    /// Raises OnItemChanged for all views again.
    void Refresh();

    void ForeachItems(const std::function<void(Engine::SceneObject& view)>& callback) const;

    void Describe(Base::Fields& f) override;

protected:
    void LateUpdate() override { ShowItems(); }

private:
    struct View {
        Engine::Ref<Engine::SceneObject> object;
        int item = -1;
    };
    Engine::Axis ScrollAxis() const;
    /// Returns the distance from the start of one item to that of the next.
    float Step() const;
    void MakeViews();
    void ShowItems();
    void Place(View& view, int item);

    Engine::Ref<Engine::ScrollView> scrollRect;
    Engine::Ref<Engine::SceneObject> itemPrefab;
    Engine::Padding scrollPaddings;
    float itemsSpacing = 0;
    int itemsAdditionalCount = 2;
    bool isSpreadable = true; // items fill the width of a column, or the height of a row

    std::vector<View> views;
    int scrollSize = 0;
};

/// Strip without an end: a child that leaves it at one end returns at the other. The content is a row or a column of
/// children, which may differ in size. It must be at least one and a half times as long as its visible part.
class InfiniteScroll final : public Engine::ScrollView {
public:
    /// Must be called when the children are there. From now on they return at the other end.
    void Initialize() { isInitialized = true; }
    /// Destroys the children. The strip has ends again.
    void Dispose();
    /// Moves the children to the left, or up.
    void ScrollBy(float distance);
    /// Returns the length of a child on the strip, with its spacing.
    float GetSize(const Engine::SceneObject& item) const;

protected:
    void LateUpdate() override;

private:
    Engine::Axis ScrollAxis() const { return horizontal ? Engine::Axis::Horizontal : Engine::Axis::Vertical; }
    void Wrap();

    bool isInitialized = false;
};

} // namespace Dodi
