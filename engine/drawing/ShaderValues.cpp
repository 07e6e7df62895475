/*
 * Looks values up by comparing hashed names one after the other, which suits short lists.
 */
#include "engine/drawing/ShaderValues.h"

namespace Engine {

const ShaderValues::Value* ShaderValues::Find(ShaderName name) const {
    for (auto& value : values)
        if (value.name == name) return &value;
    return nullptr;
}

ShaderValues::Value& ShaderValues::FindOrAdd(ShaderName name) {
    if (const Value* found = Find(name)) return const_cast<Value&>(*found);
    // The reference holds until the list next grows or shrinks.
    return values.emplace_back(Value{.name = name});
}

} // namespace Engine
