#pragma once

#include "engine/content/JsonFields.h"

namespace ZephOnline {

/// What a record describes of itself, for people who read logs: a field a line, and what belongs to it below it.
class ObjectTreeView {
public:
    template <class T>
    static std::string ObjectToFieldsTree(const T& value) {
        return Tree(Engine::ToJson(value));
    }

private:
    static std::string Tree(const Engine::Json& value, const std::string& label = {}, const std::string& prefix = {});
};

} // namespace ZephOnline
