#include "match3/editor/DataForm.h"

#include "base/ClassName.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "puzzle/tools/EntityEnums.h"

namespace Puzzle::Match3 {

using namespace AbstractData;

ToolWindow::Button ObjectButton(IObjectIconFactory& icons, const ICellObjectData& data, std::function<void()> act) {
    return {std::string(data.TypeId()), std::move(act), icons.ConstructIcon(data)};
}

ToolWindow::Button ObjectButton(IObjectIconFactory& icons, const CellObjectGroupData& group,
                                std::function<void()> act) {
    const auto& members = group.CellObjectDatas();
    if (members.empty()) return {"?", std::move(act)};
    return {.text = std::string(members.front()->TypeId()),
            .act = std::move(act),
            .icon = icons.ConstructObjectiveIcon(group),
            .shadow = icons.ConstructObjectiveShadow(group)};
}

ToolWindow::Button NumberField(std::function<int()> get, std::function<void(int)> set) {
    const auto show = [get = std::move(get)] { return std::to_string(get()); };
    const auto read = [set = std::move(set)](const std::string& typed) {
        if (const auto number = Base::ParseNumber<int>(typed)) set(*number);
    };
    return {.text = show(), .typed = read, .settled = show};
}

void AddNumber(ToolWindow& window, const std::string& name, int value, const std::function<int(int)>& set,
               const std::function<void()>& redraw) {
    const auto shown = std::make_shared<int>(value);
    const auto step = [=](int way) { return [=] { set(*shown + way), redraw(); }; };
    window.AddRow({{name, {}},
                   {"−", step(-1)},
                   NumberField([shown] { return *shown; }, [=](int typed) { *shown = set(typed); }),
                   {"+", step(1)}},
                  80);
}

DataForm::DataForm(IObjectIconFactory& icons)
    : icons(icons), window("Form", {0, 100}, {1060, 1700}, ToolWindow::Around::Closed) {}

void DataForm::Show(Record newData, std::function<void(const Record&)> newSave) {
    data = std::move(newData);
    save = std::move(newSave);
    Draw();
    window.Show(true);
}

void DataForm::Draw() {
    window.Clear();
    window.AddRow({{"Сохранить", [this] { Hide(), save(data); }}, {"Отменить", [this] { Hide(); }}});
    DrawElement(std::static_pointer_cast<StructType>(data->Type())->HumanName(), data);
}

void DataForm::DrawElement(const std::string& name, const std::shared_ptr<IValue>& value) {
    if (!value) {
        Engine::Log::Error("element is null");
    } else if (const auto record = std::dynamic_pointer_cast<StructValue>(value)) {
        if (!name.empty()) window.AddLine(name);
        const auto fields = std::static_pointer_cast<StructType>(record->Type())->AllFields();
        for (auto& field : fields)
            if (field->HumanVisible) DrawElement(field->HumanName, record->GetField(field->Name));
    } else if (const auto list = std::dynamic_pointer_cast<ListValue>(value)) {
        DrawList(name, *list);
    } else if (const auto choice = std::dynamic_pointer_cast<IEnumValue>(value)) {
        window.AddLine(choice->CurrentCase() < 0 ? name + ": Не выбрано" : name);
        std::vector<ToolWindow::Button> cases;
        for (auto& each : choice->EnumType()->CaseNames()) {
            const int index = static_cast<int>(cases.size());
            cases.push_back(
                {each, [=, this] { choice->SetCurrentCase(index), Draw(); }, nullptr, choice->CurrentCase() == index});
        }
        window.AddGrid(cases, 4, 80);
    } else if (const auto object = std::dynamic_pointer_cast<CellObjectEnumValue>(value)) {
        DrawChoice(name, object);
    } else if (const auto group = std::dynamic_pointer_cast<CellObjectGroupEnumValue>(value)) {
        DrawChoice(name, group);
    } else if (const auto number = std::dynamic_pointer_cast<IntValue>(value)) {
        AddNumber(
            window, name, number->Data(), [number](int typed) { return number->SetData(typed), number->Data(); },
            [this] { Draw(); });
    } else if (const auto flag = std::dynamic_pointer_cast<BoolValue>(value)) {
        window.AddRow({{name, [=, this] { flag->Data = !flag->Data, Draw(); }, nullptr, flag->Data}}, 80);
    } else if (!std::dynamic_pointer_cast<GuidValue>(value)) {
        const IValue& unknown = *value;
        const std::string type = Base::ClassName(typeid(unknown));
        Engine::Log::Error("Can't draw [" + type.substr(type.rfind(':') + 1) + "] type");
    }
}

void DataForm::DrawList(const std::string& name, ListValue& list) {
    const auto type = std::static_pointer_cast<ListType>(list.Type());
    if (!name.empty()) window.AddLine(name);
    std::vector<ToolWindow::Button> kinds;
    for (auto& kind : type->PossibleTypeNames()) {
        const int variant = static_cast<int>(kinds.size());
        kinds.push_back({"+ " + kind, [&list, variant, this] { list.AddNew<IValue>(variant), Draw(); }});
    }
    window.AddRow(kinds, 80);
    for (int i = 0; i < list.Count(); ++i) {
        const auto element = list.At<IValue>(i);
        DrawElement("", element);
        if (std::dynamic_pointer_cast<StructValue>(element) || std::dynamic_pointer_cast<ListValue>(element))
            window.AddRow({{"Удалить", [&list, i, this] { list.RemoveAt(i), Draw(); }}}, 60);
    }
}

/// Shows all there is to choose from until something is chosen.
template <class Choice>
void DataForm::DrawChoice(const std::string& name, const std::shared_ptr<Choice>& value) {
    if (value->Variants().empty()) return;
    const auto choose = [=, this] {
        window.Clear();
        window.AddRow({{"Назад", [this] { Draw(); }}});
        std::vector<ToolWindow::Button> all;
        for (auto& variant : value->Variants())
            all.push_back(ObjectButton(icons, *variant, [=, this] { value->SetData(*variant), Draw(); }));
        window.AddGrid(all, 6, 130);
    };
    window.AddRow({{name, choose}, ObjectButton(icons, *value->Data(), choose)}, 110);
}

} // namespace Puzzle::Match3
