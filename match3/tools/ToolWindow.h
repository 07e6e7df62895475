#pragma once

#include "base/Function.h"
#include "base/Math.h"
#include "engine/scene/Ref.h"

#include <cstddef>
#include <memory>
#include <string>
#include <vector>

namespace Engine {
class Canvas;
class RectTransform;
class SceneObject;
class ScrollView;
class Sprite;
class Text;
} // namespace Engine

namespace Puzzle::Match3 {

/// Simple window for developers: a list of texts, buttons and fields, in front of everything that players see.
class ToolWindow final {
public:
    struct Button {
        std::string text; // with an icon: only a hint
        std::function<void()> onPressed;
        std::shared_ptr<Engine::Sprite> icon = nullptr;
        bool isMarked = false;
        bool isSwitch = false; // shows a mark while it is off
        /// Makes the button a text field. Called with each change of the text.
        std::function<void(const std::string&)> onTyped = nullptr;
        /// Returns the text that the field shows after the designer has finished typing.
        std::function<std::string()> onSettled = nullptr;
        bool settlesWithEachKey = false; // calls `onSettled` after each key

        std::shared_ptr<Engine::Sprite> shadow = nullptr; // behind the icon
        Base::Color tint = {};                            // of the icon
        bool isNamed = false;                             // also shows the text below the icon
        std::function<void()> configure = nullptr;        // called on a right click; without `onPressed`, also on a tap
        bool isConfigurable = false;                      // shows a mark for `configure`
        /// Called when the button begins to be dragged.
        std::function<void()> onDragged = nullptr;
        /// Called when something is dropped on the button.
        std::function<void()> drop = nullptr;
    };

    enum class Around { Free, Closed, ClosedBelow };

    /// `position` is relative to the middle of the screen. The window is hidden at first. `Closed` blocks everything
    /// around the window, so that the designer does not lose their input; `ClosedBelow` does the same, but other tool
    /// windows may lie above it.
    ToolWindow(const std::string& name, Base::Vector2 position, Base::Vector2 size, Around around = Around::Free);
    ToolWindow(const ToolWindow&) = delete;
    ~ToolWindow();

    void Show(bool isShown);
    /// Moves the window beside a point of the screen, at a distance of `gap` from its nearest edge. The window must be
    /// visible.
    void PlaceBeside(Base::Vector2 screenPoint, Base::Vector2 gap);
    bool IsShown() const;
    /// Rectangle of the window on the screen.
    Engine::RectTransform& Area() const;

    /// Shows a title, with a button that closes the window. Like head and foot, it does not scroll with the list. Title
    /// and head replace each other.
    void SetTitle(const std::string& title, std::function<void()> close);
    void SetHead(const std::vector<Button>& buttons, float height = 90);
    void SetFoot(const std::vector<Button>& buttons, float height = 72);

    /// Removes everything from the list, except for the first `kept` parts.
    void Clear(std::size_t kept = 0);
    /// Removes everything from the list, and scrolls it to its top for something else. The returned function scrolls
    /// back: call it when the list has its old content again.
    std::function<void()> BeginPage();
    Engine::Text& AddLine(const std::string& text, float height = 50);
    /// Returns the row; its children are the buttons, without the gaps.
    Engine::SceneObject& AddRow(const std::vector<Button>& buttons, float height = 90);
    /// Adds rows with `columns` buttons each.
    void AddGrid(const std::vector<Button>& buttons, std::size_t columns, float height = 90);
    /// Adds a frame with everything that `fill` adds to the window. `drop` is called when something is dropped on the
    /// frame.
    Engine::SceneObject& AddFrame(const std::function<void()>& fill, std::function<void()> drop = nullptr);
    /// Adds a small cross to the upper right corner of a frame, as a button.
    static void AddCross(Engine::SceneObject& frame, const std::string& name, std::function<void()> onPressed);
    /// Adds a search field. `fill` adds what is listed below it for the given text, and is called again after each
    /// change.
    void AddSearch(const std::string& hint, std::function<void(const std::string&)> fill, const std::string& text = "");
    /// Scrolls to the first row with a marked button, at the end of the frame.
    void ShowMarked();
    /// Returns the button with this text in the list, or null.
    const Engine::SceneObject* Find(const std::string& text) const;

private:
    Engine::SceneObject& AddPart(float height);
    Engine::SceneObject& FillRow(Engine::SceneObject& row, const std::vector<Button>& buttons);
    /// Replaces the head or the foot, and fits the list into the remaining space.
    Engine::SceneObject& SetEdge(Engine::Ref<Engine::SceneObject>& edge, bool isAbove, float height);
    float RowWidth() const;
    void Fill(Engine::SceneObject& box, const Button& button, Base::Vector2 size);

    Engine::Ref<Engine::Canvas> canvas;
    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<Engine::SceneObject> marked, head, foot;
    Engine::Ref<Engine::SceneObject> frame; // new parts are added to it; null = to the list
    const Base::Vector2 size;
};

/// Adds a canvas in front of everything that players see. Among the canvases of developers, a higher `above` lies in
/// front.
Engine::Canvas& AddToolCanvas(const std::string& name, int above = 0);

/// Adds a single button that is always visible.
Engine::SceneObject& AddToolButton(const std::string& text, Base::Vector2 position, std::function<void()> onPressed,
                                   float width = 150);

} // namespace Puzzle::Match3
