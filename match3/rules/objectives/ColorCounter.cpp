/*
 * Sorts the board's pieces by colour through one object cache per colour, and keeps a stack of
 * locks beside each cache. OnInit() creates the entries in the order of the feature's colour list,
 * and the queries and locks reach an entry by the colour's position in that list, through Find().
 * Serialize() fills the lists of the feature, to which the component only refers.
 */
#include "match3/rules/objectives/ColorCounter.h"

#include "match3/rules/elements/ColorComponent.h"
#include "puzzle/game/GameRules.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::Match3 {

// `allColors` is a reference into the feature, so the feature must outlive the component and its
// list must not change after OnInit().
IColorCounterBoardComponent::IColorCounterBoardComponent(const Origin& origin,
                                                         const ColorCounterBoardComponentFeature& feature)
    : BoardComponent(origin), allColors(feature.AllColors) {}

void IColorCounterBoardComponent::OnInit() {
    gameCache = Owner()->GetComponent<IGameCacheBoardComponent>();
    for (const Color color : allColors)
        entries.push_back({&gameCache->ConstructActiveCellObjectCache([color](const ICellObject& object) {
                               const auto* component = object.GetComponent<IColorCellObjectComponent>();
                               return component && component->Color() == color;
                           }),
                           {}});
}

const IColorCounterBoardComponent::Entry* IColorCounterBoardComponent::Find(Color color) const {
    // A colour that isn't in the list gives the index allColors.size(), which is past the last
    // entry, so the result is null. Before OnInit() there are no entries and the result is null
    // too.
    const auto index = std::ranges::find(allColors, color) - allColors.begin();
    return index < std::ssize(entries) ? &entries[static_cast<std::size_t>(index)] : nullptr;
}

int IColorCounterBoardComponent::GetColorCount(Color color) const {
    const Entry* entry = Find(color);
    return entry ? entry->Objects->Count() : 0;
}

std::vector<Color> IColorCounterBoardComponent::AllColorsOnBoard() const {
    std::vector<Color> present;
    std::ranges::copy_if(allColors, std::back_inserter(present), [&](Color color) { return GetColorCount(color) > 0; });
    return present;
}

bool IColorCounterBoardComponent::IsEmpty() const {
    return std::ranges::all_of(entries, [](const Entry& entry) { return entry.Objects->Count() == 0; });
}

std::vector<ICellObject*> IColorCounterBoardComponent::GetObjectsWithColor(Color color) const {
    const Entry* entry = Find(color);
    return entry ? entry->Objects->Objects() : throw std::invalid_argument("This color has no counter");
}

// For a colour without an entry the lock is dropped, yet IsColorLocked() reports such a colour as
// locked.
void IColorCounterBoardComponent::LockColor(Color color, std::shared_ptr<const ILock> lock) {
    if (const Entry* entry = Find(color)) const_cast<Entry*>(entry)->Locks.AddLock(std::move(lock));
}

bool IColorCounterBoardComponent::IsColorLocked(Color color) const {
    const Entry* entry = Find(color);
    return !entry || entry->Locks.IsLocked();
}

void IColorCounterBoardComponent::UpdateCaches() {
    for (const Entry& entry : entries)
        for (ICellObject* object : entry.Objects->Objects()) gameCache->UpdateCellObjectInCache(*object);
}

void ColorCounterBoardComponentFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    BoardComponentFeature::Serialize(s);
    if (s.Version() >= 1) s.AddAny(AllowedColors, AllColors);
    // Data older than version 1, or without allowed colours, gets all colours from 0 to
    // Color::Count - 1 in both lists, even if AllColors was read.
    if (s.IsWriter() || (s.Version() >= 1 && !AllowedColors.empty())) return;
    AllColors.clear();
    for (int color = 0; color < Color::Count; ++color) AllColors.push_back(Color(color));
    AllowedColors = AllColors;
}

const std::vector<Color>& AllowedColors(const Game& game) {
    const auto* counter = game.Rules().BoardComponentFeatures.Find(ColorCounterBoardComponentData::Name);
    return dynamic_cast<const ColorCounterBoardComponentFeature&>(*counter).AllowedColors;
}

} // namespace Puzzle::Match3
