/*
 * Edits the items and connections of an AppFlowGraph in place, and computes the texts, points and
 * colours for its diagram. Items are looked up by id through At(), which throws for an unknown
 * one. A connection is stored only with its sender, as a receiver id in the list of a named
 * output. RefreshMissingRequirements() follows these lists to fill `upstream`, from which the
 * start colour and the missing requirements are read; edits do not bring it up to date.
 */
#include "spare/sdk/flow/GraphEditing.h"

#include "base/Find.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"

#include <algorithm>
#include <utility>

namespace AppFlow {

using Base::Vector2;

namespace {

constexpr float PointDistance = 30; // between the output points of an item, in units of its WindowRect

// The class of `GraphItem` takes precedence over the name in `Step`. An empty result means that
// the item has no type.
std::string TypeOf(const AppFlowGraph::ItemView& item) {
    return item.GraphItem ? std::string(AppFlowGraphItem::Classes().NameOf(*item.GraphItem)) : item.Step;
}

std::unique_ptr<AppFlowGraphItem> CopyOf(const AppFlowGraphItem& item) {
    // The object is made by its registered class name, because only the base class is known here.
    // The result is null if no object could be made.
    auto copy = AppFlowGraphItem::Classes().Make(AppFlowGraphItem::Classes().NameOf(item));
    if (copy) Base::CopyFields(Base::fieldType<AppFlowGraphItem>, &item, copy.get());
    return copy;
}

} // namespace

void AppFlowConfig::Describe(Base::Fields& f) {
    FIELDS(f, BackgroundColor, ColorDefault, ColorImmediatelyStarting, ColorFinish, ColorBuiltInItem);
    FIELDS(f, SelectedItemColor, UnknownItemColor, CloneOffset, UseGrid, GridSize, LabelFormIconPath, LineColor);
    FIELDS(f, SelectedLineColor, ProgressColorBack, ProgressColorFill);
}

const std::shared_ptr<Engine::Sprite>& AppFlowConfig::LabelFormIcon() {
    // A failed load leaves the pointer null, so the next call tries again.
    if (!labelFormIcon) labelFormIcon = Engine::App().content.Load<Engine::Sprite>(LabelFormIconPath);
    return labelFormIcon;
}

// --- types of items

AppFlowGraphInheriters::AppFlowGraphInheriters(const Steps& steps) {
    const std::vector<std::string> noType{""}; // first entry of a category
    const auto add = [&](const std::string& category, const std::string& type) {
        // A new category starts with "" and an existing one is only extended: the first type
        // "Wait" of a category gives {"", "Wait"}.
        categories.try_emplace(category, noType).first->second.push_back(type);
    };
    for (auto& [name, category] : AppFlowGraphItem::Categories()) add(category, name);
    for (auto& [name, run] : steps) add("Dodi", name);
    for (auto& [name, types] : categories) std::ranges::sort(types); // "" stays first
}

std::vector<std::string> AppFlowGraphInheriters::GategoryNames() const {
    std::vector<std::string> names;
    for (auto& [name, types] : categories) names.push_back(name);
    return names;
}

std::vector<std::string> AppFlowGraphInheriters::GategoryTypes(const std::string& categoryName) const {
    const auto found = categories.find(categoryName);
    return found == categories.end() ? std::vector<std::string>() : found->second;
}

std::string AppFlowGraphInheriters::FindCategoryName(const std::string& type) const {
    // The empty type is excluded because "" is the first entry of the filled categories and would
    // match the first of them.
    for (auto& [name, types] : categories)
        if (!type.empty() && Base::Contains(types, type)) return name;
    return "";
}

// --- items

AppFlowGraphEditor::AppFlowGraphEditor(AppFlowGraph& graph, Steps steps) : graph(graph), steps(std::move(steps)) {
    if (graph.config.empty()) return;
    if (const auto config = Engine::App().content.Load<AppFlowConfig>(graph.config)) Config = *config;
}

AppFlowGraphEditor::Item& AppFlowGraphEditor::At(std::int32_t id) const {
    Item* const item = Base::FindBy(graph.ItemViews, id, &Item::ID);
    return item ? *item : throw std::out_of_range(Base::Format("There is no item {0} in the flow", id));
}

AppFlowGraphEditor::Item& AppFlowGraphEditor::AddDefaultView(Vector2 position) {
    // Gaps are not filled: ids 1, 2 and 5 lead to 6. An empty flow starts with 1.
    std::int32_t maxId = 0;
    for (const Item& item : graph.ItemViews) maxId = std::max(maxId, item.ID);
    Item& added = graph.ItemViews.emplace_back();
    added.ID = maxId + 1;
    added.WindowRect.x = position.x, added.WindowRect.y = position.y;
    return added;
}

AppFlowGraphEditor::Item& AppFlowGraphEditor::CloneItem(std::int32_t copyFrom) {
    // The new item is added before the original is looked up, so that the growth of the list
    // cannot invalidate the reference to the original.
    Item& copy = AddDefaultView({});
    const Item& original = At(copyFrom);
    // Connections are not copied, so the clone starts without receivers and nothing leads to it.
    copy.Step = original.Step;
    copy.Working = original.Working;
    if (original.GraphItem) copy.GraphItem = CopyOf(*original.GraphItem);
    copy.WindowRect = original.WindowRect;
    copy.WindowRect.x += Config.CloneOffset.x, copy.WindowRect.y += Config.CloneOffset.y;
    return copy;
}

void AppFlowGraphEditor::RemoveView(std::int32_t id) {
    // Receivers are known only to their senders, so all items are searched. An id left behind
    // would make At() throw when the connections are followed.
    for (const Item& item : graph.ItemViews) RemoveConnection(item.ID, id);
    std::erase_if(graph.ItemViews, [id](const Item& item) { return item.ID == id; });
    upstream.erase(id);
}

void AppFlowGraphEditor::FullClear() {
    graph.ItemViews.clear();
    upstream.clear();
}

int AppFlowGraphEditor::PresentCount(std::int32_t id) const {
    const std::string type = TypeOf(At(id));
    // Items without a type would otherwise be counted as equal to each other.
    return type.empty() ? 0 : static_cast<int>(std::ranges::count(graph.ItemViews, type, TypeOf));
}

void AppFlowGraphEditor::SetGraphItemType(std::int32_t id, const std::string& type) {
    Item& item = At(id);
    if (TypeOf(item) == type) return;
    // A name for which no class object can be made is stored as a step, without a check that
    // `steps` contains it.
    item.GraphItem = AppFlowGraphItem::Classes().Make(type);
    item.Step = item.GraphItem ? "" : type;
    item.Working = AppFlowGraph::WorkingFlow::On;
    if (!type.empty()) item.WindowRect.width = item.WindowRect.height = 0; // 0 = the editor calculates the size
}

void AppFlowGraphEditor::SwitchWorkingFlow(std::int32_t id) {
    using enum AppFlowGraph::WorkingFlow;
    auto& working = At(id).Working;
    switch (working) {
    case On: working = Off; break;
    case Off: working = Bypass; break;
    case Bypass: working = On; break;
    }
}

// --- connections

std::ptrdiff_t AppFlowGraphEditor::FindConnection(std::int32_t from, const std::string& output, std::int32_t to) const {
    const auto outputReceivers = At(from).Outputs.find(output);
    if (outputReceivers == At(from).Outputs.end()) return -1;
    const auto receiver = std::ranges::find(outputReceivers->second, to);
    // With receivers {4, 7, 9}, the item 7 has index 1.
    return receiver == outputReceivers->second.end() ? -1 : receiver - outputReceivers->second.begin();
}

void AppFlowGraphEditor::AddConnection(std::int32_t from, const std::string& output, std::int32_t to) {
    // The check keeps each receiver at most once in an output. The first connection of an output
    // also creates its list.
    if (!HasConnection(from, output, to)) At(from).Outputs[output].push_back(to);
}

void AppFlowGraphEditor::RemoveConnection(std::int32_t from, const std::string& output, std::int32_t to) {
    // Asking first prevents operator[] from adding an empty list for an unknown output.
    if (HasConnection(from, output, to)) std::erase(At(from).Outputs[output], to);
}

void AppFlowGraphEditor::RemoveConnection(std::int32_t from, std::int32_t to) {
    for (auto& [output, receivers] : At(from).Outputs) std::erase(receivers, to);
}

void AppFlowGraphEditor::MoveConnectionOrder(std::int32_t from, const std::string& output, std::int32_t to,
                                             bool priorityIncrease) {
    const auto index = FindConnection(from, output, to);
    if (index < 0) return;
    // A receiver already at the end in question stays there. In {4, 7, 9}, an increase for 7 gives
    // {4, 9, 7}, and one for 9 changes nothing.
    if (priorityIncrease ? index + 1 < std::ssize(At(from).Outputs[output]) : index > 0)
        SwapConnections(from, output, index, priorityIncrease ? index + 1 : index - 1);
}

void AppFlowGraphEditor::SwapConnections(std::int32_t from, const std::string& output, std::ptrdiff_t indexA,
                                         std::ptrdiff_t indexB) {
    // at() throws for an unknown output or index. A negative index becomes a huge unsigned number
    // and throws as well.
    auto& receivers = At(from).Outputs.at(output);
    std::swap(receivers.at(static_cast<std::size_t>(indexA)), receivers.at(static_cast<std::size_t>(indexB)));
}

// --- drawing

std::string AppFlowGraphEditor::WindowHeaderText(std::int32_t id) const {
    const std::string type = TypeOf(At(id));
    return Base::Format("{0} #{1}", type.empty() ? "None" : type, id);
}

std::string AppFlowGraphEditor::OutPointText(std::int32_t id, int index) const {
    const OutPoints texts = At(id).OutPointTexts(steps);
    // std::cmp_less treats a negative index as less than any size, so the lower bound needs its
    // own test.
    return index >= 0 && std::cmp_less(index, texts.size()) ? texts[static_cast<std::size_t>(index)]
                                                            : std::to_string(index);
}

Vector2 AppFlowGraphEditor::InPointCoords(std::int32_t id) const {
    const Base::Rect& box = At(id).WindowRect;
    const auto& item = At(id).GraphItem;
    // This is the middle of the left edge of the input area. A box at (100, 200) gives (100, 270),
    // before the offset of the item.
    return Vector2(box.x, box.y) + InputConnectionRect.Min() + Vector2(0, InputConnectionRect.height / 2) +
           (item ? item->InPointOffset() : Vector2());
}

Vector2 AppFlowGraphEditor::OutPointCoords(std::int32_t id, int index) const {
    const Base::Rect& box = At(id).WindowRect;
    const auto& item = At(id).GraphItem;
    // For a box at (100, 200) with a width of 150, index 2 gives (250, 260) + (-2, 70) = (248,
    // 330), before the offset of the item.
    return Vector2(box.x + box.width, box.y + PointDistance * static_cast<float>(index)) +
           OutputConnectionRect.Center() + (item ? item->OutPointOffset() : Vector2());
}

Base::Color AppFlowGraphEditor::ItemViewColor(std::int32_t id) const {
    const Item& item = At(id);
    // The first match wins. Items without a type must come first, since they have no entry in
    // `upstream` and would count as immediately starting.
    if (TypeOf(item).empty()) return Config.UnknownItemColor;
    if (item.GraphItem && item.GraphItem->SchemeFinalizator()) return Config.ColorFinish;
    if (IsImmediatelyStarting(id)) return Config.ColorImmediatelyStarting;
    return item.GraphItem && item.GraphItem->BuiltInItem() ? Config.ColorBuiltInItem : Config.ColorDefault;
}

// --- requirements

void AppFlowGraphEditor::RefreshReceivingSignals(std::int32_t id, const std::vector<std::string>* input) {
    const Item& item = At(id);
    // An item without a type gets no entry and passes nothing on to its receivers.
    if (TypeOf(item).empty()) return;
    Upstream& itemUpstream = upstream[id];
    bool hasChanged = false;
    const auto add = [&](const std::string& name) {
        if (Base::Contains(itemUpstream.receivingSignals, name)) return;
        itemUpstream.receivingSignals.push_back(name);
        hasChanged = true;
    };
    add(TypeOf(item));
    if (input) {
        // This stands before the early return, so a connection counts even if it brings no new
        // type.
        itemUpstream.immediatelyStarting = false;
        for (const std::string& name : *input) add(name);
    }
    // Going on only after a change ends the recursion in loops, as the lists only grow and the
    // types are limited. With A and B connected in a circle, both end up with {A, B}, and the next
    // visit stops here.
    if (!hasChanged) return;
    // A copy is passed on, because a loop can lead back to this item and extend its list while the
    // receivers still read it.
    const auto signals = itemUpstream.receivingSignals;
    for (auto& [output, receivers] : item.Outputs)
        for (const std::int32_t receiver : receivers) RefreshReceivingSignals(receiver, &signals);
}

void AppFlowGraphEditor::RefreshMissingRequirements() {
    upstream.clear();
    // Each item is a starting point, so loops that no other item leads to are covered too. The
    // order does not matter, since types that arrive later are passed on again.
    for (const Item& item : graph.ItemViews) RefreshReceivingSignals(item.ID, nullptr);
}

bool AppFlowGraphEditor::IsImmediatelyStarting(std::int32_t id) const {
    const auto found = upstream.find(id);
    // Without an entry, as before the first refresh, the item counts as immediately starting.
    return found == upstream.end() || found->second.immediatelyStarting;
}

std::string AppFlowGraphEditor::MissingRequirementsStr(std::int32_t id) const {
    std::string missing;
    const Item& item = At(id);
    const auto found = upstream.find(id);
    if (found == upstream.end()) return missing;
    std::vector<std::string> required;
    if (item.GraphItem)
        required = item.GraphItem->InputRequirements();
    else if (const auto step = steps.find(item.Step); step != steps.end())
        required = step->second.InputRequirements;
    // The item's own type is in the list too and thus meets a requirement of the same name. If
    // "Login" and "Load" are required and only "Load" has arrived, the result is "Login" with a
    // line break.
    for (const std::string& name : required)
        if (!Base::Contains(found->second.receivingSignals, name)) missing += name + "\n";
    return missing;
}

} // namespace AppFlow
