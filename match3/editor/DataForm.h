#pragma once

#include "match3/tools/ToolWindow.h"
#include "match3/view/binding/IconFactory.h"

namespace Puzzle {
class ICellObjectData;
class CellObjectGroupData;
} // namespace Puzzle
namespace Puzzle::AbstractData {
class IValue;
class ListValue;
class StructValue;
} // namespace Puzzle::AbstractData

namespace Puzzle::Match3 {

/// With the picture of the thing, or its name where there is none.
ToolWindow::Button ObjectButton(IObjectIconFactory& icons, const ICellObjectData& data, std::function<void()> act);
ToolWindow::Button ObjectButton(IObjectIconFactory& icons, const CellObjectGroupData& group, std::function<void()> act);
/// What becomes of a text that is no number.
enum class OtherText { Goes, Stays };
/// A whole number that can be typed, and counts when that is done. What is no number changes nothing.
ToolWindow::Button NumberField(std::function<std::string()> show, std::function<void(int)> set,
                               OtherText other = OtherText::Goes);
ToolWindow::Button NumberField(std::function<int()> get, std::function<void(int)> set,
                               OtherText other = OtherText::Goes);
/// A name, a number that can be typed, and buttons for one less and one more.
void AddNumber(ToolWindow& window, const std::string& name, int value, const std::function<int(int)>& set,
               const std::function<void()>& redraw);

/// Lets a designer fill in whatever an element describes of itself, while he goes on with all else. The record is
/// changed on the way; who gave it hears of it when it is to be kept.
class DataForm final {
public:
    using Record = std::shared_ptr<AbstractData::StructValue>;

    DataForm(IObjectIconFactory& icons, Base::Vector2 position, Base::Vector2 size)
        : icons(icons), window("Form", position, size) {}

    /// What is no record but a choice shows at once all that there is to choose from.
    void Show(const std::shared_ptr<AbstractData::IValue>& value, std::function<void(const Record&)> newSave);
    void Hide() { window.Show(false); }
    bool IsShown() const { return window.IsShown(); }
    Engine::RectTransform& Area() const { return window.Area(); }

private:
    void Draw();
    /// Answers the frame of a record or a list; null for all else.
    Engine::SceneObject* DrawElement(const std::string& name, const std::shared_ptr<AbstractData::IValue>& value);
    void DrawFields(const std::string& name, const AbstractData::StructValue& record);
    void DrawList(const std::string& name, AbstractData::ListValue& list);
    template <class Choice>
    void Pick(const std::shared_ptr<Choice>& value, const std::function<void()>& done);
    template <class Choice>
    void DrawChoice(const std::string& name, const std::shared_ptr<Choice>& value);

    IObjectIconFactory& icons;
    ToolWindow window;
    Record data;
    std::function<void(const Record&)> save;
};

} // namespace Puzzle::Match3
