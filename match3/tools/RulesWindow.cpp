/*
 * Shows the settings as pages of rows that a form lists, and writes edits straight into the
 * settings object. Open() sets the object, the form and the first page before Draw() builds
 * anything. Each Draw() rebuilds the whole window from the last page on the stack, so opening a
 * record pushes a page, going back pops one, and both then draw again. Callbacks keep pointers
 * into the settings, which therefore have to outlive the window's use.
 */
#include "match3/tools/RulesWindow.h"

#include "base/EnumNames.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/TextField.h"
#include "match3/rules/composition/RulesSettings.h"

#include <algorithm>

namespace Puzzle::Match3 {

using Base::FieldKind;

void RulesWindow::Open(RulesSettings& rules) {
    settings = &rules;
    form = Engine::App().content.Load<RulesForm>("match3/RulesForm");
    pages = {{"Rules", "RulesFactory", ""}};
    // Replaces a window from an earlier call, whose destructor removes its canvas. The new one
    // starts hidden, hence Show() at the end.
    window.emplace("Rules", Base::Vector2(0, 100), Base::Vector2(1060, 1700));
    Draw();
    window->Show(true);
}

void RulesWindow::Draw() {
    const Page page = pages.back();
    window->Clear();
    // Goes together with Clear(): the entries belong to the text fields that were just removed.
    fields.clear();
    const auto back = [this] {
        pages.pop_back();
        Draw();
    };
    if (pages.size() > 1)
        window->AddRow({{"Back", back}});
    else
        window->AddRow({{"Save", [this] { Save(); }}, {"Close", [this] { window->Show(false); }}});
    window->AddLine(page.title);
    if (!form) return;
    if (const auto rows = form->records.find(page.record); rows != form->records.end())
        for (const RulesForm::Row& row : rows->second) DrawRow(row);
}

void RulesWindow::DrawRow(const RulesForm::Row& row) {
    if (!row.heading.empty()) {
        window->AddLine("— " + row.heading + " —", 70);
        return;
    }
    // The path leads from the root of the settings. On a page with path "a.b.", the field "c" is
    // looked up as "a.b.c".
    const std::string name = row.label.empty() ? row.field : row.label, path = pages.back().path + row.field;
    const Base::FoundField found = Base::FindField(*settings, path);
    // A form row that names an unknown field is left out, without a message.
    if (!found) return;
    if (!row.record.empty()) {
        // The callback copies the row and the path, since it runs long after this call has
        // returned.
        const auto open = [=, this] {
            pages.push_back({name, row.record, path + "."});
            Draw();
        };
        return void(window->AddRow({{name + "…", open}}, 70));
    }
    const FieldKind kind = found.type->kind;
    if (kind == FieldKind::List) {
        window->AddLine(name);
        return DrawChoices(static_cast<const Base::ListType&>(*found.type), found.field);
    }
    if (kind != FieldKind::Bool && kind != FieldKind::Integer && kind != FieldKind::Real) return;
    const auto& type = static_cast<const Base::NumberType&>(*found.type);
    if (kind == FieldKind::Bool) {
        const auto change = [=, this, &type] {
            type.SetInteger(found.field, !type.Integer(found.field));
            Draw();
        };
        return void(
            window->AddRow({{.text = name, .onPressed = change, .isMarked = type.Integer(found.field) != 0}}, 70));
    }
    const auto setValue = [=, &type](double value) {
        // A range counts only if it has exactly two numbers, the lower one first. With {0, 1}, a
        // typed 1.5 is stored as 1, but the text stays 1.5 until the field settles.
        type.SetReal(found.field, row.range.size() == 2 ? std::clamp(value, row.range[0], row.range[1]) : value);
    };
    const auto currentText = [=, &type] { return Base::ToText(type.Real(found.field), "0.###"); };
    const auto typed = [setValue](const std::string& text) {
        // Text that isn't a number leaves the setting as it was; settling then brings the old
        // value back into the field.
        if (const auto value = Base::ParseNumber<double>(text)) setValue(*value);
    };
    const auto settled = [=, this] {
        settings->Loaded(); // as if the values came from a file, which may change other fields
        for (auto& [field, current] : fields) field->SetTextSilently(current());
        return currentText();
    };
    window->AddLine(name);
    const Engine::SceneObject& box =
        window->AddRow({{.text = currentText(), .onTyped = typed, .onSettled = settled}}, 70);
    fields.emplace_back(box.GetBelow<Engine::TextField>(Engine::Inactive::Too), currentText);
}

/// Adds a button for each value of an enum; those in the list are marked.
void RulesWindow::DrawChoices(const Base::ListType& list, void* field) {
    const auto& type = static_cast<const Base::NumberType&>(list.Element());
    std::vector<ToolWindow::Button> choices;
    for (auto& [name, value] : type.Names()->Entries()) {
        const std::size_t size = list.Size(field);
        // Index of the first element with this value, or size if the list lacks it. The callback
        // may keep both numbers because each change ends with Draw(), which computes them anew.
        std::size_t index = 0;
        while (index < size && type.Integer(list.At(field, index)) != value) ++index;
        const auto change = [=, this, &list, &type, value = value] {
            if (index == size) list.Resize(field, size + 1);
            // Removes by moving later elements down. Taking B out of {A, B, C} has index 1: C
            // moves to 1, then the list shrinks to {A, C}. If a value occurs twice, one press
            // removes the first and the button stays marked.
            for (std::size_t i = index; i + 1 < size; ++i)
                type.SetInteger(list.At(field, i), type.Integer(list.At(field, i + 1)));
            if (index == size)
                type.SetInteger(list.At(field, index), value);
            else
                list.Resize(field, size - 1);
            Draw();
        };
        choices.push_back({.text = std::string(name), .onPressed = change, .isMarked = index < size});
    }
    window->AddRow(choices, 70);
}

/// Writes the settings in the format of the config.
void RulesWindow::Save() {
    const std::string file = Engine::App().settings.dataFolder + "/RulesFactory.json";
    const auto result = Engine::Files::Write(file, Engine::ToJson(*settings).ToText());
    // Save is offered on the first page only, so the message becomes that page's title and stays
    // until the next save or Open().
    pages.back().title = (result == Engine::FileResult::Done ? "Saved as " : "Can't write ") + file;
    Draw();
}

} // namespace Puzzle::Match3
