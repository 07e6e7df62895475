#pragma once

#include "base/Signal.h"
#include "engine/scene/Component.h"
#include "engine/ui/LayoutGroup.h"

#include <vector>

namespace Engine {
class ScrollView;
}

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

/// A strip without an end: its children stand side by side, or one below the other, and what leaves it at one end comes
/// back at the other.
class InfiniteScroll final : public Engine::Component {
public:
    /// Which child stands in the middle, counted from 0; it may lie between two, and beyond the last one.
    void ScrollTo(float place);
    /// They go.
    void Dispose();

    void Describe(Base::Fields& f) override { FIELDS(f, itemSize, vertical); }

private:
    float itemSize = 210; // along the strip
    bool vertical = false;
};

} // namespace Dodi
