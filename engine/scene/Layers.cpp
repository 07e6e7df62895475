#include "engine/scene/Layers.h"

#include "base/Text.h"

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
    if (text.empty()) return bits;
    for (const std::string& part : Base::Split(text, ",")) {
        const std::string name = Base::Trim(part);
        const int layer = Base::ParseNumber<int>(name).value_or(ObjectLayerOf(name));
        if (layer < 0 || layer > 31) return {};
        bits |= 1u << layer;
    }
    return bits;
}

} // namespace Engine
