/*
 * Finds the properties of a shader by reading its text line by line, so declarations must start a
 * line and have their default in a comment behind them.
 */
#include "engine/drawing/Shader.h"

#include <sstream>

namespace Engine {

Shader::Shader(std::string name, std::string vertexText, std::string fragmentText)
    : name(std::move(name)), vertex(std::move(vertexText)), fragment(std::move(fragmentText)) {
    // The vertex text goes first: if both texts declare a name, its default counts.
    ReadProperties(vertex);
    ReadProperties(fragment);
}

void Shader::ReadProperties(const std::string& text) {
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        // For "uniform float _Cutoff; // 0.5", the second word is the type "float", and the name
        // follows. For "#ifdef _GRAY", the second word is the name itself.
        std::string first, type, property;
        words >> first >> property;
        const bool isKeyword = first == "#ifdef" && property[0] == '_';
        if (first == "uniform") {
            type = property;
            words >> property;
        } else if (!isKeyword) {
            continue;
        }
        // Cuts "_Cutoff;" to "_Cutoff". If neither sign is found, npos is the larger number and
        // the name stays whole.
        property.resize(std::min(property.size(), property.find_first_of(";[")));
        Base::Vector4 standard;
        std::string comment;
        if (words >> comment && comment == "//") words >> standard.x >> standard.y >> standard.z >> standard.w;
        if (!Find(property))
            properties.push_back({property, ShaderName(property), standard, type == "sampler2D", isKeyword});
    }
}

const Shader::Property* Shader::Find(ShaderName wanted) const {
    for (auto& property : properties)
        if (property.id == wanted) return &property;
    return nullptr;
}

} // namespace Engine
