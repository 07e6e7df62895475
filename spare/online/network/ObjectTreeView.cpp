#include "spare/online/network/ObjectTreeView.h"

#include "base/Text.h"

namespace ZephOnline {

using Engine::Json;

static std::string TextOf(const Json& value) {
    if (value.IsText()) return value.Text(); // without quotes
    if (value.GetKind() == Json::Kind::Bool) return Base::ToText(value.Bool());
    return value.ToText();
}

std::string ObjectTreeView::Tree(const Json& value, const std::string& label, const std::string& prefix) {
    const std::string indent = "    ";
    const std::string head = label.empty() ? "" : prefix + label + "\n"; // no line without a label
    if (value.IsObject()) {
        std::string tree = head;
        for (auto& [name, field] : value.Members())
            if (!field.IsNone()) tree += Tree(field, name + ": ", prefix + indent);
        return tree;
    }
    if (!value.IsList()) return prefix + label + TextOf(value) + "\n";
    if (value.Size() == 0 || value[0].IsNone()) return prefix + label + " [ ]\n";
    if (!value[0].IsObject() && !value[0].IsList()) {
        std::vector<std::string> texts;
        for (auto& entry : value.Entries()) texts.push_back(TextOf(entry) + " ");
        return prefix + label + " [" + Base::Join(texts, ", ") + "]\n";
    }
    std::string tree = head + prefix + indent + "[\n";
    for (auto& entry : value.Entries())
        tree += prefix + indent + indent + "{\n" + Tree(entry, "", prefix + indent + indent) + prefix + indent +
                indent + "},\n";
    return tree + prefix + indent + "]\n";
}

} // namespace ZephOnline
