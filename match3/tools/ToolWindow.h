#pragma once

#include "base/Function.h"
#include "base/Math.h"
#include "engine/scene/Ref.h"

#include <memory>
#include <string>
#include <vector>

namespace Engine {
class Canvas;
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
        std::string text;
        std::function<void()> act;
        std::shared_ptr<Engine::Sprite> icon = nullptr;
        bool isMarked = false;
        /// Makes it a field, which is told of every change of its text.
        std::function<void(const std::string&)> typed = nullptr;
    };

    /// From the middle of the screen; hidden at first.
    ToolWindow(const std::string& name, Base::Vector2 position, Base::Vector2 size);
    ToolWindow(const ToolWindow&) = delete;
    ~ToolWindow();

    void Show(bool isShown);
    bool IsShown() const;

    void Clear();
    Engine::Text& AddLine(const std::string& text, float height = 50);
    void AddRow(const std::vector<Button>& buttons, float height = 90);
    /// Rows of so many buttons.
    void AddGrid(const std::vector<Button>& buttons, std::size_t columns, float height = 90);
    /// Told of every change of what is typed.
    void AddField(const std::string& hint, const std::function<void(const std::string&)>& changed);

private:
    Engine::SceneObject& AddPart(float height);

    Engine::Ref<Engine::Canvas> canvas;
    Engine::Ref<Engine::ScrollView> list;
    const float width;
};

/// One button that always lies there.
Engine::SceneObject& AddToolButton(const std::string& text, Base::Vector2 position, std::function<void()> act);

} // namespace Puzzle::Match3
