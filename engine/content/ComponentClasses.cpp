/*
 * Maps names to component classes and back, and finds a class that a reference field can hold. One
 * container finds a class by any of its names, the other keeps first names in the order of
 * registration, in which FindFor() tries them.
 */
#include "engine/content/ComponentClasses.h"

#include "engine/scene/Scenes.h"

#include <algorithm>
#include <stdexcept>

namespace Engine {

void ComponentClasses::Add(std::string_view name, const ComponentClass& componentClass) {
    const auto [entry, isNew] = byName.emplace(name, &componentClass);
    if (!isNew && entry->second != &componentClass)
        throw std::logic_error("Two classes of components are called " + std::string(name));
    // A further name only goes into byName: after Add("Shop", c) and Add("OldShop", c) both names
    // find c, but NameOf(c) stays "Shop".
    if (NameOf(componentClass).empty()) inOrder.emplace_back(&componentClass, name);
    // A new class may fit a field for which none was found before.
    classForReference.clear();
}

const ComponentClass* ComponentClasses::Find(std::string_view name) const {
    const auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

std::string_view ComponentClasses::NameOf(const ComponentClass& componentClass) const {
    const auto found = std::ranges::find(inOrder, &componentClass, [](auto& entry) { return entry.first; });
    return found == inOrder.end() ? std::string_view() : found->second;
}

const ComponentClass* ComponentClasses::FindFor(const ReferenceType& type) const {
    // Enters null first, so a search without success is remembered, too.
    const auto [cached, isNew] = classForReference.try_emplace(&type, nullptr);
    const auto fits = [&](const ComponentClass* candidate) {
        if (!candidate || !candidate->make) return false;
        const auto sample = Scenes::MakeTemplate("Sample");
        return type.CanReferTo(sample->Add(*candidate));
    };
    if (!isNew) return cached->second;
    if (fits(type.TargetClass())) return cached->second = type.TargetClass();
    for (auto& entry : inOrder)
        if (fits(entry.first)) return cached->second = entry.first;
    return nullptr;
}

} // namespace Engine
