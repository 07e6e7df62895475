#pragma once

#include "engine/scene/Component.h"
#include "puzzle/values/Time.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class ViewBinding;
class ViewContext;

/// One trait of a view, such as how it is sorted or what it sounds like. It lives as long as its view's object, through
/// all the things of the model that this shows one after the other.
class ViewComponent {
public:
    explicit ViewComponent(ViewBinding& view) : view(view) {}
    virtual ~ViewComponent() = default;

    /// Whether it has something to do in every step; asked once.
    virtual bool Updatable() const { return false; }

protected:
    friend ViewBinding;

    virtual void OnFirstInit() {}
    virtual void OnInit() {}
    virtual void OnUpdate(DeltaTime) {}
    virtual void OnBeforeDestroy() {}

    ViewContext& Context() const;
    ViewBinding& view;
};

/// Shows one thing of the model, which it can only look at. The same object can be bound again after it was destroyed:
/// views come from a pool, and the game's own view is used for level after level.
class ViewBinding : public Engine::Component {
public:
    /// From the end of `Destroy` to the next `Init`.
    bool IsDestroyed() const { return isDestroyed; }
    /// Goals count what was collected as soon as this is so.
    bool IsCounted() const { return isCounted; }
    ViewContext& Context() const { return *context; }

    /// After all views that are made at the same time have been initialised.
    void FinishInit() { OnAfterInit(); }

    /// Whether it must be told of every step.
    virtual bool Updatable() const { return !updatableViewComponents.empty(); }
    void DoUpdate(DeltaTime dTime);
    void Destroy();

    /// The first one that is a T, or null.
    template <class T>
    T* GetViewComponent() const {
        for (auto& component : viewComponents)
            if (T* found = dynamic_cast<T*>(component.get())) return found;
        return nullptr;
    }

protected:
    using ViewComponents = std::vector<std::unique_ptr<ViewComponent>>;

    /// What was collected has arrived where it is counted.
    void SetCounted() { isCounted = true; }

    /// Ends with a step of no length, so that it shows the present state at once.
    void Init(ViewContext& newContext);

    virtual void BuildViewComponents(ViewComponents& /*components*/) {}
    /// Once for each object, and then each time it is bound.
    virtual void OnFirstInit() {}
    virtual void OnInit() {}
    virtual void OnAfterInit() {}
    virtual void OnUpdate(DeltaTime) {}
    /// Removes the object, or gives it back to its pool.
    virtual void OnBeforeDestroy();

private:
    ViewContext* context = nullptr;
    ViewComponents viewComponents;
    std::vector<ViewComponent*> updatableViewComponents;
    bool isFirstInited = false, isDestroyed = false, isCounted = false;
};

/// The view of a T of the model.
template <class T>
class ViewOf : public ViewBinding {
public:
    /// What it shows. Stays readable until the game ends.
    const T& Observer() const { return *observer; }

    void Init(const T& newObserver, ViewContext& newContext) {
        observer = &newObserver;
        ViewBinding::Init(newContext);
    }

private:
    const T* observer = nullptr;
};

} // namespace Puzzle::Match3
