#include "engine/drawing/ShaderValues.h"

namespace Engine {

const ShaderValues::Value* ShaderValues::Find(ShaderName name) const {
    for (auto& value : values)
        if (value.name == name) return &value;
    return nullptr;
}

ShaderValues::Value& ShaderValues::Set(ShaderName name) {
    if (const Value* found = Find(name)) return const_cast<Value&>(*found);
    return values.emplace_back(Value{.name = name});
}

void ShaderValues::SetVectors(ShaderName name, const std::vector<Base::Vector4>& vectors) {
    auto& array = Set(name).array;
    array.clear();
    for (auto& v : vectors) array.insert(array.end(), {v.x, v.y, v.z, v.w});
}

} // namespace Engine
