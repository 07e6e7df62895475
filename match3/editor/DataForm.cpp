/*
 * Builds forms in a tool window for editing values of a level's data. Show() gives a record a form
 * with buttons to save or cancel, while a cell object or a group goes straight to the page of
 * options. Edits are written into the value itself, mostly followed by Draw(), which rebuilds the
 * whole form from the data, so buttons need no updating of their own. DrawElement() picks the
 * controls by the value's class and calls itself, through DrawFields() and DrawList(), for nested
 * values.
 */
#include "match3/editor/DataForm.h"

#include "base/ClassName.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "puzzle/levels/DataSerializer.h"
#include "puzzle/tools/EntityEnums.h"

#include <utility>

namespace Puzzle::Match3 {

using namespace AbstractData;

ToolWindow::Button ObjectButton(IObjectIconFactory& icons, const ICellObjectData& data, std::function<void()> act) {
    return {std::string(data.TypeId()), std::move(act), icons.ConstructIcon(data)};
}

ToolWindow::Button ObjectButton(IObjectIconFactory& icons, const CellObjectGroupData& group,
                                std::function<void()> act) {
    const auto& members = group.CellObjectDatas();
    // An empty group has no member to take a name or an icon from.
    if (members.empty()) return {"?", std::move(act)};
    return {.text = std::string(members.front()->TypeId()),
            .onPressed = std::move(act),
            .icon = icons.ConstructObjectiveIcon(group),
            .shadow = icons.ConstructObjectiveShadow(group)};
}

ToolWindow::Button NumberField(std::function<std::string()> show, std::function<void(int)> set,
                               InvalidText invalidText) {
    // Shared by both callbacks, which outlive this call. It holds what was typed since the field
    // last settled; empty means nothing new.
    const auto text = std::make_shared<std::string>();
    const auto onSettled = [=, set = std::move(set)] {
        if (const auto number = Base::ParseNumber<int>(*text))
            set(*number);
        else if (invalidText == InvalidText::IsKept && !text->empty())
            return *text;
        text->clear();
        return show();
    };
    return {.text = show(), .onTyped = [text](const std::string& typed) { *text = typed; }, .onSettled = onSettled};
}

ToolWindow::Button NumberField(std::function<int()> get, std::function<void(int)> set, InvalidText invalidText) {
    return NumberField([get = std::move(get)] { return std::to_string(get()); }, std::move(set), invalidText);
}

// `set` returns the number that was actually stored. Typing keeps it in `current` without a
// redraw, so the buttons count on from it: with 5 shown and 8 typed, "+" sets 9. The buttons leave
// `current` alone, because `redraw` is expected to build a new row.
void AddNumber(ToolWindow& window, const std::string& name, int value, const std::function<int(int)>& set,
               const std::function<void()>& redraw) {
    const auto current = std::make_shared<int>(value);
    const auto step = [=](int delta) {
        return [=] {
            set(*current + delta);
            redraw();
        };
    };
    window.AddRow(
        {{name, {}},
         {"−", step(-1)},
         NumberField([current] { return *current; }, [=](int typed) { *current = set(typed); }, InvalidText::IsKept),
         {"+", step(1)}},
        80);
}

void DataForm::Show(const std::shared_ptr<IValue>& value, std::function<void(const Record&)> newSave) {
    // Null for anything but a record; the branches below then decide by the class of the value.
    data = std::dynamic_pointer_cast<StructValue>(value);
    initialData = DataSerializer::Serialize(data.get());
    save = std::move(newSave);
    const auto hide = [this] { Hide(); };
    window.SetTitle(data ? std::static_pointer_cast<StructType>(data->Type())->HumanName() : "", hide);
    if (data) {
        window.SetFoot({{"Сохранить", [this] { Save(); }}, {"Отменить", hide}});
        Draw();
    } else if (const auto object = std::dynamic_pointer_cast<CellObjectEnumValue>(value)) {
        Pick(object, hide);
    } else if (const auto group = std::dynamic_pointer_cast<CellObjectGroupEnumValue>(value)) {
        Pick(group, hide);
    } else {
        const IType& type = *value->Type();
        // Returns before the window is shown. Here typeid gets a reference, as a pointer would
        // only give the declared type.
        return Engine::Log::Error("Can't create editor window for type " + Base::ClassName(typeid(type)));
    }
    window.Show(true);
}

void DataForm::Save() {
    // Hidden first, so that a callback which opens the form again is not undone.
    Hide();
    save(data);
}

void DataForm::SaveChanges() {
    // Compares contents, so a value that was changed and changed back is not saved.
    if (IsShown() && DataSerializer::Serialize(data.get()) != initialData) Save();
}

void DataForm::Draw() {
    window.Clear();
    DrawElement("", data);
}

// Returns the frame of a record or a list, on which DrawList() puts its cross for deleting. Other
// values return null and so get no cross as items of a list.
Engine::SceneObject* DataForm::DrawElement(const std::string& name, const std::shared_ptr<IValue>& value) {
    if (!value) {
        Engine::Log::Error("element is null");
    } else if (const auto record = std::dynamic_pointer_cast<StructValue>(value)) {
        return &window.AddFrame([&] { DrawFields(name, *record); });
    } else if (const auto list = std::dynamic_pointer_cast<ListValue>(value)) {
        return &window.AddFrame([&] { DrawList(name, *list); });
    } else if (const auto choice = std::dynamic_pointer_cast<IEnumValue>(value)) {
        // A negative case means that none is chosen; no button is marked then, as their indexes
        // start at 0.
        window.AddLine(choice->CurrentCase() < 0 ? name + ": Не выбрано" : name);
        std::vector<ToolWindow::Button> cases;
        for (auto& caseName : choice->EnumType()->CaseNames()) {
            const int index = static_cast<int>(cases.size());
            const auto choose = [=, this] {
                choice->SetCurrentCase(index);
                Draw();
            };
            cases.push_back({.text = caseName, .onPressed = choose, .isMarked = choice->CurrentCase() == index});
        }
        window.AddGrid(cases, 4, 80);
    } else if (const auto object = std::dynamic_pointer_cast<CellObjectEnumValue>(value)) {
        DrawChoice(name, object);
    } else if (const auto group = std::dynamic_pointer_cast<CellObjectGroupEnumValue>(value)) {
        DrawChoice(name, group);
    } else if (const auto number = std::dynamic_pointer_cast<IntValue>(value)) {
        const auto set = [number](int typed) {
            number->SetData(typed);
            // Read back, so that the row shows what the value has kept.
            return number->Data();
        };
        AddNumber(window, name, number->Data(), set, [this] { Draw(); });
    } else if (const auto flag = std::dynamic_pointer_cast<BoolValue>(value)) {
        const auto toggle = [=, this] {
            flag->Data = !flag->Data;
            Draw();
        };
        window.AddRow({{.text = name, .onPressed = toggle, .isMarked = flag->Data}}, 80);
    } else if (!std::dynamic_pointer_cast<GuidValue>(value)) {
        const IValue& unknown = *value;
        const std::string type = Base::ClassName(typeid(unknown));
        // Cuts off the namespaces: "A::B" becomes "B". Without a colon, npos + 1 is 0 and the
        // whole name remains.
        Engine::Log::Error("Can't draw [" + type.substr(type.rfind(':') + 1) + "] type");
    }
    return nullptr;
}

void DataForm::DrawFields(const std::string& name, const StructValue& record) {
    if (!name.empty()) window.AddLine(name, 40);
    const auto fields = std::static_pointer_cast<StructType>(record.Type())->AllFields();
    for (auto& field : fields)
        if (field->HumanVisible) DrawElement(field->HumanName, record.GetField(field->Name));
}

void DataForm::DrawList(const std::string& name, ListValue& list) {
    const auto type = std::static_pointer_cast<ListType>(list.Type());
    if (!name.empty()) window.AddLine(name, 40);
    std::vector<ToolWindow::Button> kinds;
    for (auto& kind : type->PossibleTypeNames()) {
        const int variant = static_cast<int>(kinds.size());
        // `list` refers to the value inside the form's data, not to a local, so it can be used
        // after this function has returned.
        kinds.push_back({"+ " + kind, [&list, variant, this] {
                             list.AddNew<IValue>(variant);
                             Draw();
                         }});
    }
    window.AddRow(kinds, 80);
    for (int i = 0; i < list.Count(); ++i)
        if (Engine::SceneObject* frame = DrawElement("", list.At<IValue>(i)))
            ToolWindow::AddCross(*frame, "Удалить", [&list, i, this] {
                list.RemoveAt(i);
                Draw();
            });
}

// Opens a page with all options. Choosing one stores it before closing; the button above them
// closes without a change.
template <class Choice>
void DataForm::Pick(const std::shared_ptr<Choice>& value, const std::function<void()>& done) {
    // BeginPage() runs here, before the page gets its rows. On closing, `done` comes first,
    // because the old content must be back before it can be scrolled to its former place.
    const auto close = [done, scrollBack = window.BeginPage()] {
        done();
        scrollBack();
    };
    window.AddRow({{"Назад", close}});
    std::vector<ToolWindow::Button> options;
    for (auto& variant : value->Variants())
        options.push_back(ObjectButton(icons, *variant, [=] {
            value->SetData(*variant);
            close();
        }));
    window.AddGrid(options, 6, 130);
}

/// Shows the current value. After a click, shows all options until one is chosen.
template <class Choice>
void DataForm::DrawChoice(const std::string& name, const std::shared_ptr<Choice>& value) {
    if (value->Variants().empty()) return;
    const auto choose = [=, this] { Pick(value, [this] { Draw(); }); };
    window.AddRow({{name, choose}, ObjectButton(icons, *value->Data(), choose)}, 110);
}

} // namespace Puzzle::Match3
