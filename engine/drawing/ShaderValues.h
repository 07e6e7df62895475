#pragma once

#include "base/Math.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class Texture;

/// Name of a shader value, such as "_Color", as a hash that is the same in every run.
class ShaderName {
public:
    constexpr ShaderName(const char* name) : ShaderName(std::string_view(name)) {}
    ShaderName(const std::string& name) : ShaderName(std::string_view(name)) {}
    constexpr ShaderName(std::string_view name) {
        for (const char c : name) id = (id ^ static_cast<unsigned char>(c)) * 16777619u;
    }
    constexpr std::uint32_t Id() const { return id; }
    friend constexpr bool operator==(ShaderName, ShaderName) = default;

private:
    std::uint32_t id = 2166136261u;
};

/// Values for shaders, by name: those of a material, of a single renderer, or for all shaders.
class ShaderValues {
public:
    struct Value {
        ShaderName name;
        Base::Vector4 number; // single numbers are in x
        std::shared_ptr<Texture> texture;
        Base::Vector4 tiling{1, 1, 0, 0}; // of the texture: its scale in x and y, its offset in z and w
    };

    void SetInt(ShaderName name, int value) { FindOrAdd(name).number = {float(value)}; }
    void SetFloat(ShaderName name, float value) { FindOrAdd(name).number = {value}; }
    void SetVector(ShaderName name, Base::Vector4 value) { FindOrAdd(name).number = value; }
    void SetColor(ShaderName name, Base::Color value) { FindOrAdd(name).number = {value.r, value.g, value.b, value.a}; }
    void SetTexture(ShaderName name, std::shared_ptr<Texture> value) { FindOrAdd(name).texture = std::move(value); }
    void SetTextureTiling(ShaderName name, Base::Vector2 tiling, Base::Vector2 offset) {
        FindOrAdd(name).tiling = {tiling.x, tiling.y, offset.x, offset.y};
    }

    const Value* Find(ShaderName name) const;
    void Remove(ShaderName name) {
        std::erase_if(values, [name](const Value& value) { return value.name == name; });
    }
    bool IsEmpty() const { return values.empty(); }
    void Clear() { values.clear(); }

private:
    Value& FindOrAdd(ShaderName name);

    std::vector<Value> values; // a handful at most
};

} // namespace Engine
