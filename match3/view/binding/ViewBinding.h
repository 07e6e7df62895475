#pragma once

#include "engine/scene/Component.h"
#include "puzzle/values/Time.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class ViewBinding;
class ViewContext;

/// Part of a view that several kinds of views share, such as the flight to a goal. It lives as long as the view's scene
/// object, which shows one object of the model after another.
class ViewComponent {
public:
    explicit ViewComponent(ViewBinding& view) : view(view) {}
    virtual ~ViewComponent() = default;

    /// Whether OnUpdate() must be called in every step. Asked once.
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

/// Base of all views. A view shows one object of the model, which it can read but not change. After Destroy() the same
/// view can be initialised again for another object: views come from a pool, and the view of the game is reused for
/// each level.
class ViewBinding : public Engine::Component {
public:
    /// True from the end of Destroy() until the next Init().
    bool IsDestroyed() const { return isDestroyed; }
    /// True when a collected piece has arrived at its goal, so that the goal's counter may change. Always true after
    /// Destroy().
    bool IsCounted() const { return isCounted; }
    void SetCounted() { isCounted = true; }
    ViewContext& Context() const { return *context; }

    /// Called when all views that are created together have been initialised.
    void FinishInit() { OnAfterInit(); }

    /// Whether DoUpdate() must be called in every step.
    virtual bool Updatable() const { return !updatableViewComponents.empty(); }
    void DoUpdate(DeltaTime dTime);
    void Destroy();

    /// Returns the first component of the view that is a T, or null.
    template <class T>
    T* GetViewComponent() const {
        for (auto& component : viewComponents)
            if (T* found = dynamic_cast<T*>(component.get())) return found;
        return nullptr;
    }

protected:
    using ViewComponents = std::vector<std::unique_ptr<ViewComponent>>;

    /// Ends with an update of zero milliseconds, so that the view shows the current state at once.
    void Init(ViewContext& newContext);

    virtual void BuildViewComponents(ViewComponents& /*components*/) {}
    /// OnFirstInit() is called once in the life of the scene object, OnInit() each time it shows another object of the
    /// model.
    virtual void OnFirstInit() {}
    virtual void OnInit() {}
    virtual void OnAfterInit() {}
    virtual void OnUpdate(DeltaTime) {}
    /// Returns the scene object to its pool, or destroys it if it has none.
    virtual void OnBeforeDestroy();

private:
    ViewContext* context = nullptr;
    ViewComponents viewComponents;
    std::vector<ViewComponent*> updatableViewComponents;
    bool isFirstInited = false, isDestroyed = false, isCounted = false;
};

/// View of an object of the model whose class is T.
template <class T>
class ViewOf : public ViewBinding {
public:
    /// The object that the view shows. It stays readable until the game ends, also after it has left the board.
    const T& Observer() const { return *observer; }

    void Init(const T& newObserver, ViewContext& newContext) {
        observer = &newObserver;
        ViewBinding::Init(newContext);
    }

private:
    const T* observer = nullptr;
};

} // namespace Puzzle::Match3
