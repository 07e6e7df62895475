#pragma once

#include "match3/tools/ToolWindow.h"
#include "match3/view/binding/IconFactory.h"
#include "puzzle/geometry/CellPosition.h"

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

/// Returns a button with the icon of the piece, or with its name if it has no icon.
ToolWindow::Button ObjectButton(IObjectIconFactory& icons, const ICellObjectData& data, std::function<void()> act);
ToolWindow::Button ObjectButton(IObjectIconFactory& icons, const CellObjectGroupData& group, std::function<void()> act);
/// What a field does with a text that is not a number: it shows the number again, or keeps the text.
enum class InvalidText { IsDropped, IsKept };
/// Returns a field for a whole number, which is set when the designer has finished typing. Other texts change nothing.
ToolWindow::Button NumberField(std::function<std::string()> show, std::function<void(int)> set,
                               InvalidText invalidText = InvalidText::IsDropped);
ToolWindow::Button NumberField(std::function<int()> get, std::function<void(int)> set,
                               InvalidText invalidText = InvalidText::IsDropped);
/// Adds a row with a name, a field for a number, and buttons for one less and one more. `set` returns the number that
/// was accepted.
void AddNumber(ToolWindow& window, const std::string& name, int value, const std::function<int(int)>& set,
               const std::function<void()>& redraw);

/// Window with fields for any record that an element describes. It does not block the rest of the editor. The record
/// changes while the designer edits it; the callback of Show() is called when they save it.
class DataForm final {
public:
    using Record = std::shared_ptr<AbstractData::StructValue>;

    DataForm(IObjectIconFactory& icons, Base::Vector2 position, Base::Vector2 size)
        : icons(icons), window("Form", position, size) {}

    /// If `value` is a choice and no record, the window shows all options at once.
    void Show(const std::shared_ptr<AbstractData::IValue>& value, std::function<void(const Record&)> newSave);
    /// Saves the record and closes the window, if the designer has changed anything.
    void SaveChanges();
    void Hide() { window.Show(false); }
    bool IsShown() const { return window.IsShown(); }
    Engine::RectTransform& Area() const { return window.Area(); }

    /// Cell of the element to which the record belongs. `Invalid` if it belongs to the whole level.
    CellPosition cell = CellPosition::Invalid;

private:
    void Save();
    void Draw();
    /// Returns the frame of a record or a list, and null for everything else.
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
    std::vector<std::uint8_t> initialData;
    std::function<void(const Record&)> save;
};

} // namespace Puzzle::Match3
