#pragma once

#include "base/Signal.h"
#include "engine/scene/Component.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"

#include <vector>

namespace Dodi {

/// A long list of things of one size, in a scroll view. There are only as many views as can be seen and a few more:
/// whichever leaves the picture shows another thing.
class InfinityScroll final : public Engine::Component {
public:
    /// A view is to show the thing with this number.
    Base::Signal<int, Engine::SceneObject&> OnItemChanged;

    void Init(Engine::SceneObject& newItemPrefab) { itemPrefab = &newItemPrefab; }
    /// Shows a list of so many things, from the start or from the end.
    void InitItemsViews(int size);
    void ReverseInitItemsViews(int size);
    /// Goes to a thing of the present list: 0 is the start, the last one the end.
    void InitItemsAtPlaceViews(int place);
    /// Lets all that are seen be filled anew.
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
    Engine::Axis Line() const;
    /// From the beginning of one thing to that of the next.
    float Step() const;
    void MakeViews();
    void ShowItems();
    void Place(View& view, int item);

    Engine::Ref<Engine::ScrollView> scrollRect;
    Engine::Ref<Engine::SceneObject> itemPrefab;
    Engine::Padding scrollPaddings;
    float itemsSpacing = 0;
    int itemsAdditionalCount = 2;
    bool isSpreadable = true; // over the width of a column, or the height of a row

    std::vector<View> views;
    int scrollSize = 0;
};

/// A strip without an end: what leaves it at one end comes back at the other. Its content is a row or a column of
/// children, which may differ in size, and is half as long again as what is seen of it, at least.
class InfiniteScroll final : public Engine::ScrollView {
public:
    /// The children are there: from now on they go round.
    void Initialize() { isInitialized = true; }
    /// They go, and the strip ends where it is.
    void Dispose();
    /// To the left, or up.
    void ScrollBy(float way);
    /// How much room a child takes on the strip.
    float GetSize(const Engine::SceneObject& item) const;

protected:
    void LateUpdate() override;

private:
    Engine::Axis Line() const { return horizontal ? Engine::Axis::Horizontal : Engine::Axis::Vertical; }
    void Wrap();

    bool isInitialized = false;
};

} // namespace Dodi
