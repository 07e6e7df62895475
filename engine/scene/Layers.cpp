/*
 * Converts between layer names, layer numbers and sets of layer bits. One small table supplies the
 * names for lookups, for the search for an unnamed layer and for the text form of a set, so an
 * entry added there affects them all.
 */
#include "engine/scene/Layers.h"

#include "base/Text.h"
#include "engine/app/Log.h"

#include <algorithm>
#include <iterator>
#include <vector>

namespace Engine {

namespace {

struct NamedLayer {
    std::string_view name;
    int number;
};
constexpr NamedLayer NamedLayers[] = {{"Default", 0}, {"UI", 5}, {"Mask", 8}};

} // namespace

int ObjectLayerOf(std::string_view name) {
    for (auto& layer : NamedLayers)
        if (layer.name == name) return layer.number;
    return -1;
}

int LayerForPictures(int given) {
    if (given != 0) return given;
    // Starts at 1 because 0 stands for "not given". With the present table, layer 1 has no name
    // and is the result.
    for (int layer = 1; layer < 32; ++layer)
        if (std::ranges::find(NamedLayers, layer, &NamedLayer::number) == std::end(NamedLayers)) {
            Log::Warning(Base::Format("Use layer #{0}, setup layer explicitly to avoid this message", layer));
            return layer;
        }
    constexpr int BuiltIn = 2;
    Log::Error("Use built-in layer '" + LayerSet(1u << BuiltIn).ToText() + "' because there isn't any free Layer");
    return BuiltIn;
}

std::string LayerSet::ToText() const {
    if (bits == All) return "All";
    std::vector<std::string> names;
    for (int layer = 0; layer < 32; ++layer) {
        if (!Has(layer)) continue;
        names.push_back(std::to_string(layer));
        for (auto& named : NamedLayers)
            if (named.number == layer) names.back() = named.name;
    }
    return Base::Join(names, ", ");
}

std::optional<LayerSet> LayerSet::FromText(std::string_view text) {
    if (text == "All") return All;
    std::uint32_t bits = 0;
    // Empty text is a valid empty set, not a failure; ToText() writes that set the same way.
    if (text.empty()) return bits;
    for (const std::string& part : Base::Split(text, ",")) {
        const std::string name = Base::Trim(part);
        // A number wins over a name. "UI, 27" gives layers 5 and 27, so the bits are 0x08000020.
        // An unknown name gives -1, which rejects the whole text.
        const int layer = Base::ParseNumber<int>(name).value_or(ObjectLayerOf(name));
        if (layer < 0 || layer > 31) return {};
        bits |= 1u << layer;
    }
    return bits;
}

} // namespace Engine
