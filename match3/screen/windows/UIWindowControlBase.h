#pragma once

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

/// Calls one of a window's callbacks if there is one. It takes a copy, since the call may set the window up anew.
template <class... Args>
void Tell(std::function<void(Args...)> callback, std::type_identity_t<Args>... args) {
    if (callback) callback(args...);
}

/// Puts an item for each thing of a list below the root, in place of what stood there: `setUp(item, thing)`.
template <class Item, class List, class SetUp>
void SetItems(Engine::SceneObject& root, const Item& original, const List& list, SetUp&& setUp) {
    for (auto& child : root.Children()) child->Destroy();
    for (auto& thing : list) setUp(Engine::Copy(original, &root), thing);
}

/// A window that is an object of the scene.
class UIWindowControlBase : public Engine::Component, public virtual IUIWindowControl {
public:
    /// The factory does it, again each time when the window is asked for.
    virtual void Init(IBrixMetaGame& metaGame, ILocalizationSource& localization);

    UIWindowState CurrentState() const override { return state; }
    void Show() override;
    void Destroy() override;
    /// Does what the close button does.
    void AnswerBackButton() override;
    Engine::SceneObject* Root() const override { return &Object(); }

protected:
    void SetState(UIWindowState newState);
    /// Puts it away, to be shown again.
    void Close();
    /// Goes, and then says what the player has chosen.
    template <class... Args>
    void Finish(std::function<void(Args...)> callback, std::type_identity_t<Args>... args) {
        Destroy();
        Tell(std::move(callback), args...);
    }

    /// The items of a row stand the closer the more there are; the last spacing holds for all larger numbers.
    static void SetSpacing(Engine::LineLayout& row, std::span<const float> spacings, std::size_t count);

    IBrixMetaGame& MetaGame() const { return *metaGame; }
    std::string GetText(std::string id) const;

    Engine::Ref<Engine::Button> closeButton; // none: the player can't leave in this way

private:
    UIWindowState state = UIWindowState::Constructed;
    IBrixMetaGame* metaGame = nullptr;
    ILocalizationSource* localization = nullptr;
};

} // namespace Puzzle::Match3
