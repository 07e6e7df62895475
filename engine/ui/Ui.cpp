#include "engine/ui/Ui.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/input/Collider2D.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LayoutPart.h"
#include "engine/window/Screen.h"

#include <algorithm>

namespace Engine {

namespace {
// Sizes may depend on each other in a circle, so the number of rounds is limited.
constexpr int MaxRounds = 4;
} // namespace

/// Runs the four steps of the layout on a rectangle and on what has changed below it.
class LayoutPass {
public:
    static void Run(RectTransform& top) {
        for (int round = 0; round < MaxRounds; ++round) {
            LayoutPass pass;
            pass.UpFromLeaves(top, &LayoutPart::MeasureWidth, &LayoutPart::PlaceHorizontally);
            pass.DownFromTop(top, &LayoutPart::PlaceHorizontally, /*isLast*/ false);
            pass.UpFromLeaves(top, &LayoutPart::MeasureHeight, &LayoutPart::PlaceVertically);
            pass.DownFromTop(top, &LayoutPart::PlaceVertically, /*isLast*/ true);
            for (RectTransform* rectangle : pass.resized) rectangle->MarkForLayout();
            if (!top.layoutIsOld) return;
        }
        MarkLaidOut(top);
    }

private:
    using Step = void (LayoutPart::*)();

    enum class Parts : bool { AllButFitters, Fitters };

    /// Calls a step of the SizeFitters of an object, or of all its other components that take part in the layout.
    static void Call(const SceneObject& object, Step step, Parts parts) {
        for (std::size_t i = 0; i < object.AllComponents().size(); ++i) {
            Component& component = *object.AllComponents()[i];
            if (component.IsDestroyed() || !component.IsEnabled()) continue;
            const bool isFitter = &component.Class() == &ClassOf<SizeFitter>();
            if (isFitter != (parts == Parts::Fitters)) continue;
            if (auto* part = component.Class().Cast<LayoutPart>(&component))
                Guarded("the layout of", object.Name(), [&] { (part->*step)(); });
        }
    }

    template <class Visit>
    static void ForEachOutdatedChild(const RectTransform& rectangle, Visit&& visit) {
        const SceneObject& object = rectangle.Object();
        for (std::size_t i = 0; i < object.ChildCount(); ++i) {
            const SceneObject& child = object.Child(i);
            if (child.Rectangle() && child.Rectangle()->layoutIsOld && child.IsActive() && !child.IsDestroyed())
                visit(*child.Rectangle());
        }
    }

    void UpFromLeaves(RectTransform& rectangle, Step measure, Step place) {
        ForEachOutdatedChild(rectangle, [&](RectTransform& child) { UpFromLeaves(child, measure, place); });
        Call(rectangle.Object(), measure, Parts::AllButFitters);
        // A SizeFitter sets its size here already, so that the group above can place it at once.
        Call(rectangle.Object(), place, Parts::Fitters);
    }

    void DownFromTop(RectTransform& rectangle, Step place, bool isLast) {
        const Base::Vector2 size = rectangle.Size();
        Call(rectangle.Object(), place, Parts::AllButFitters);
        if (rectangle.Size() != size && rectangle.ParentRectangle()) resized.push_back(&rectangle);
        ForEachOutdatedChild(rectangle, [&](RectTransform& child) { DownFromTop(child, place, isLast); });
        if (!isLast) return;
        rectangle.layoutIsOld = false;
        ForEachOutdatedChild(rectangle, [&](RectTransform&) { rectangle.layoutIsOld = true; });
    }

    static void MarkLaidOut(RectTransform& rectangle) {
        rectangle.layoutIsOld = false;
        ForEachOutdatedChild(rectangle, &MarkLaidOut);
    }

    std::vector<RectTransform*> resized;
};

Ui::Ui(Scenes& scenes, Screen& screen)
    : scenes(scenes), screenChanged(screen.Changed.Subscribe([this] { FitCanvases(); })) {}

void Ui::RequestLayout(RectTransform& top) {
    if (top.Object().GetScene()) App().ui.waiting.emplace_back(&top);
}

void Ui::LayOut(SceneObject& object) {
    RectTransform* top = object.Rectangle();
    if (!top) return;
    if (App().ui.isLayingOut) return LayoutPass::Run(*top);
    if (auto* canvas = object.GetAbove<Canvas>()) canvas->Outermost().Fit();
    top->MarkForLayout();
    while (top->Object().IsActive() && top->ParentRectangle()) top = top->ParentRectangle();
    App().ui.Run(*top);
}

void Ui::Run(RectTransform& top) {
    isLayingOut = true;
    LayoutPass::Run(top);
    isLayingOut = false;
}

void Ui::LayOutAll() {
    FitCanvases(); // their content may need a new layout then
    std::vector<Ref<RectTransform>> hidden;
    // Callbacks about a new size may change what has been laid out.
    for (int round = 0; round < MaxRounds && !waiting.empty(); ++round)
        for (const Ref<RectTransform>& top : std::exchange(waiting, {})) {
            if (!top || !top->layoutIsOld || top->ParentRectangle()) continue;
            if (top->Object().IsLive())
                Run(*top);
            else
                hidden.push_back(top);
        }
    waiting.insert(waiting.end(), hidden.begin(), hidden.end());
}

void Ui::KeepFitted(Canvas& canvas) {
    if (std::ranges::find(fittedCanvases, &canvas, &Ref<Canvas>::Get) == fittedCanvases.end())
        fittedCanvases.emplace_back(&canvas);
}

/// Fits the canvases of KeepFitted(). Searching all scenes for canvases would be slow, since they change in every frame
/// of a level.
void Ui::FitCanvases() {
    std::erase_if(fittedCanvases, [](const Ref<Canvas>& canvas) { return !canvas || !canvas->IsLive(); });
    for (std::size_t i = 0; i < fittedCanvases.size(); ++i) // callbacks may add canvases
        if (fittedCanvases[i]) fittedCanvases[i]->Fit();
}

const std::vector<Canvas*>& Ui::Canvases() {
    FitCanvases();
    if (std::exchange(canvasesVersion, scenes.Version()) != scenes.Version()) canvases = scenes.FindAll<Canvas>();
    return canvases;
}

const std::vector<Collider2D*>& Ui::Colliders() {
    if (std::exchange(collidersVersion, scenes.Version()) != scenes.Version()) colliders = scenes.FindAll<Collider2D>();
    return colliders;
}

} // namespace Engine
