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

/// A plain list of buttons and lines for developers, above everything that players see.
class ToolWindow final {
public:
    struct Button {
        std::string text; // floats above the pointer where there is a picture
        std::function<void()> act;
        std::shared_ptr<Engine::Sprite> icon = nullptr;
        bool isMarked = false;
        bool isSwitch = false; // another mark shows when it is off
        /// Makes it a field, which is told of every change of its text.
        std::function<void(const std::string&)> typed = nullptr;
        /// What the field is to show once the designer is done with it.
        std::function<std::string()> settled = nullptr;
        bool settlesWithEachKey = false; // and not only when he is done

        std::shared_ptr<Engine::Sprite> shadow = nullptr; // below the picture
        Base::Color tint = {};                            // of the picture
        bool isNamed = false;                             // the text also stands below the picture
        std::function<void()> configure = nullptr;        // for the second mouse button; without `act` for fingers, too
        bool isConfigurable = false;                      // a mark shows it
        /// It has begun to be dragged.
        std::function<void()> carry = nullptr;
        /// Something was dropped on it.
        std::function<void()> drop = nullptr;
    };

    enum class Around { Free, Closed, ClosedBelow };

    /// From the middle of the screen; hidden at first. Nothing can be pressed around a closed one, so that nobody loses
    /// what he has begun in it; but other windows may lie above one that is closed below.
    ToolWindow(const std::string& name, Base::Vector2 position, Base::Vector2 size, Around around = Around::Free);
    ToolWindow(const ToolWindow&) = delete;
    ~ToolWindow();

    void Show(bool isShown);
    /// Its nearest edge comes so far from a point of the screen. It must be shown.
    void PlaceBeside(Base::Vector2 screenPoint, Base::Vector2 gap);
    bool IsShown() const;
    /// What it covers.
    Engine::RectTransform& Area() const;

    /// What it is about, and a button that closes it. Like the rows above and below the list, it stays where it is
    /// while that scrolls.
    void SetTitle(const std::string& title, std::function<void()> close);
    void SetHead(const std::vector<Button>& buttons, float height = 90);
    void SetFoot(const std::vector<Button>& buttons, float height = 72);

    /// All but so many parts from above.
    void Clear(std::size_t kept = 0);
    Engine::Text& AddLine(const std::string& text, float height = 50);
    /// Answers the row, in which they stand without the gaps.
    Engine::SceneObject& AddRow(const std::vector<Button>& buttons, float height = 90);
    /// Rows of so many buttons.
    void AddGrid(const std::vector<Button>& buttons, std::size_t columns, float height = 90);
    /// What `fill` adds stands in a frame of its own, and all of that takes what is dropped there.
    Engine::SceneObject& AddFrame(const std::function<void()>& fill, std::function<void()> drop = nullptr);
    /// A small cross in the upper right corner of a frame.
    static void AddCross(Engine::SceneObject& frame, const std::string& name, std::function<void()> act);
    /// A field, and below it what `fill` adds for the text in it.
    void AddSearch(const std::string& hint, std::function<void(const std::string&)> fill, const std::string& text = "");
    /// Scrolls to the first row with something marked, as soon as all of it lies where it belongs.
    void ShowMarked();
    /// The button of that text in the list, or null.
    const Engine::SceneObject* Find(const std::string& text) const;

private:
    Engine::SceneObject& AddPart(float height);
    Engine::SceneObject& FillRow(Engine::SceneObject& row, const std::vector<Button>& buttons);
    /// Makes room for something else there.
    Engine::SceneObject& SetEdge(Engine::Ref<Engine::SceneObject>& edge, bool isAbove, float height);
    float RowWidth() const;
    void Fill(Engine::SceneObject& box, const Button& button, Base::Vector2 size);

    Engine::Ref<Engine::Canvas> canvas;
    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<Engine::SceneObject> marked, head, foot;
    Engine::Ref<Engine::SceneObject> frame; // into which parts go; none: the list
    const Base::Vector2 size;
};

/// A canvas above everything that players see, and above other ones of developers.
Engine::Canvas& AddToolCanvas(const std::string& name, int above = 0);

/// One button that always lies there.
Engine::SceneObject& AddToolButton(const std::string& text, Base::Vector2 position, std::function<void()> act,
                                   float width = 150);

} // namespace Puzzle::Match3
