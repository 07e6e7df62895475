#pragma once

#include "base/Result.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

class Content;
class SceneObject;

/// Loads templates from their files. Makes a stand-in if there is no file, or a broken one.
class TemplateLoader {
public:
    explicit TemplateLoader(Content& content) : content(content) {}

    Base::Result<std::shared_ptr<void>> Load(const std::string& address, const std::string& path);

    /// True if anything outside the tree refers to a part of it.
    static bool IsReferredTo(SceneObject& root);

private:
    std::shared_ptr<SceneObject> Read(const std::string& address, const std::string& path);
    static void Finish(SceneObject& root);
    void KeepIds(const std::string& address, SceneObject& root);

    Content& content;
    // Ids of each template's parts. A template that is unloaded and loaded again keeps them, so that pools recognise
    // it.
    std::map<std::string, std::vector<std::int32_t>> ids;
};

} // namespace Engine
