#pragma once

#include "engine/content/JsonFields.h"

namespace ZephOnline {

/// Formats a record for logs: one line for each described field, and nested fields indented below it.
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
