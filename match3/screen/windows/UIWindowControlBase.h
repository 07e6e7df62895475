#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Copy.h"
#include "match3/session/Windows.h"

#include <span>
#include <string>

namespace Engine {
class Button;
class LineLayout;
} // namespace Engine

namespace Puzzle::Match3 {

class IBrixMetaGame;
class ILocalizationSource;

/// Calls a callback of a window unless it is null. Takes a copy, since the call may replace the window's callbacks.
template <class... Args>
void CallIfSet(std::function<void(Args...)> callback, std::type_identity_t<Args>... args) {
    if (callback) callback(args...);
}

/// Replaces the children of `root` with a copy of `original` for each element of `list`, and calls `setUp(copy,
/// element)`.
template <class Item, class List, class SetUp>
void SetItems(Engine::SceneObject& root, const Item& original, const List& list, SetUp&& setUp) {
    for (auto& child : root.Children()) child->Destroy();
    for (auto& element : list) setUp(Engine::Copy(original, &root), element);
}

/// Base class of windows that are components of a scene object.
class UIWindowControlBase : public Engine::Component, public virtual IUIWindowControl {
public:
    /// Called by the factory each time the window is asked for.
    virtual void Init(IBrixMetaGame& metaGame, ILocalizationSource& localization);

    UIWindowState CurrentState() const override { return state; }
    void Show() override;
    void Destroy() override;
    /// Presses the close button, if there is one.
    void HandleBackButton() override;
    Engine::SceneObject* Root() const override { return &Object(); }

protected:
    void SetState(UIWindowState newState);
    /// Hides the window, which can be shown again.
    void Close();
    /// Destroys the window, and then calls the callback with the player's choice.
    template <class... Args>
    void Finish(std::function<void(Args...)> callback, std::type_identity_t<Args>... args) {
        Destroy();
        CallIfSet(std::move(callback), args...);
    }

    /// Calls `onPressed` for each press of the button, except during `transition`.
    void Listen(Engine::Button& button, std::function<void()> onPressed);

    /// Sets the space between the items of a row. `spacings[0]` is for one item, `spacings[1]` for two, and so on; the
    /// last value is used for all larger numbers.
    static void SetSpacing(Engine::LineLayout& row, std::span<const float> spacings, std::size_t count);

    IBrixMetaGame& MetaGame() const { return *metaGame; }
    std::string GetText(std::string id) const;

    Engine::Ref<Engine::Button> closeButton; // null: the player can't close the window
    /// Runs while the window arrives, when the player may still be tapping the board, and while it leaves.
    Engine::Tween transition;

private:
    UIWindowState state = UIWindowState::Constructed;
    IBrixMetaGame* metaGame = nullptr;
    ILocalizationSource* localization = nullptr;
};

} // namespace Puzzle::Match3
