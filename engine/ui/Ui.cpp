#include "engine/ui/Ui.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LayoutPart.h"
#include "engine/window/Screen.h"

namespace Engine {

/// Takes a rectangle and what has changed below it through the four steps of the layout.
class LayoutPass {
public:
    static void Run(RectTransform& top) {
        // Sizes may depend on each other in a circle, so there has to be an end.
        for (int round = 0; round < MostRounds; ++round) {
            LayoutPass pass;
            pass.UpFromLeaves(top, &LayoutPart::MeasureWidth, &LayoutPart::PlaceHorizontally);
            pass.DownFromTop(top, &LayoutPart::PlaceHorizontally, false);
            pass.UpFromLeaves(top, &LayoutPart::MeasureHeight, &LayoutPart::PlaceVertically);
            pass.DownFromTop(top, &LayoutPart::PlaceVertically, true);
            for (RectTransform* rectangle : pass.haveSizedThemselves) rectangle->MarkForLayout();
            if (!top.layoutIsOld) return;
        }
        Forget(top);
    }

private:
    static constexpr int MostRounds = 4;
    using Step = void (LayoutPart::*)();

    static void Call(const SceneObject& object, Step step, bool onFitters) {
        for (std::size_t i = 0; i < object.AllComponents().size(); ++i) {
            Component& component = *object.AllComponents()[i];
            if (component.IsDestroyed() || !component.IsEnabled()) continue;
            if ((&component.Class() == &ClassOf<SizeFitter>()) != onFitters) continue;
            if (auto* part = component.Class().Cast<LayoutPart>(&component))
                Guarded("the layout of", object.Name(), [&] { (part->*step)(); });
        }
    }

    template <class Visit>
    static void ForEachOldBelow(const RectTransform& rectangle, Visit&& visit) {
        const SceneObject& object = rectangle.Object();
        for (std::size_t i = 0; i < object.ChildCount(); ++i) {
            const SceneObject& child = object.Child(i);
            if (child.Rectangle() && child.Rectangle()->layoutIsOld && child.IsActive() && !child.IsDestroyed())
                visit(*child.Rectangle());
        }
    }

    void UpFromLeaves(RectTransform& rectangle, Step measure, Step place) {
        ForEachOldBelow(rectangle, [&](RectTransform& child) { UpFromLeaves(child, measure, place); });
        Call(rectangle.Object(), measure, false);
        // What takes the size of its content has it from here on, so that the group above places it right at once.
        Call(rectangle.Object(), place, true);
    }

    void DownFromTop(RectTransform& rectangle, Step place, bool isLast) {
        const Base::Vector2 size = rectangle.Size();
        Call(rectangle.Object(), place, false);
        if (rectangle.Size() != size && rectangle.ParentRectangle()) haveSizedThemselves.push_back(&rectangle);
        ForEachOldBelow(rectangle, [&](RectTransform& child) { DownFromTop(child, place, isLast); });
        if (!isLast) return;
        rectangle.layoutIsOld = false;
        ForEachOldBelow(rectangle, [&](RectTransform&) { rectangle.layoutIsOld = true; });
    }

    static void Forget(RectTransform& rectangle) {
        rectangle.layoutIsOld = false;
        ForEachOldBelow(rectangle, &Forget);
    }

    std::vector<RectTransform*> haveSizedThemselves;
};

Ui::Ui(Scenes& scenes, Screen& screen)
    : scenes(scenes), screenChanged(screen.Changed.Subscribe([this] { Canvases(); })) {}

void Ui::Await(RectTransform& top) {
    if (top.Object().GetScene()) App().ui.waiting.emplace_back(&top);
}

void Ui::LayOut(SceneObject& object) {
    if (object.Rectangle()) LayoutPass::Run(*object.Rectangle());
}

void Ui::LayOutAll() {
    Canvases(); // fitted, their content may follow
    std::vector<Ref<RectTransform>> hidden;
    for (const Ref<RectTransform>& top : std::exchange(waiting, {})) {
        if (!top || !top->layoutIsOld || top->ParentRectangle()) continue;
        if (top->Object().IsLive())
            LayoutPass::Run(*top);
        else
            hidden.push_back(top);
    }
    waiting.insert(waiting.end(), hidden.begin(), hidden.end());
}

const std::vector<Canvas*>& Ui::Canvases() {
    if (std::exchange(canvasesFoundAt, scenes.Version()) != scenes.Version()) canvases = scenes.FindAll<Canvas>();
    for (Canvas* canvas : canvases) canvas->Fit();
    return canvases;
}

} // namespace Engine
