#pragma once

#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "sdk/host/NativeCallback.h"

namespace Modules::Vorrel {

/// Lets a function that takes a described record stand where native code hands over JSON. A text that is none is logged
/// and reaches nobody.
template <class Record>
StringCallback::Function FromJson(std::function<void(const Record&)> function) {
    return [function = std::move(function)](const char* text) {
        Record record;
        if (const auto read = Engine::FromJsonText(text, record))
            function(record);
        else
            Engine::Log::Error("Native code has answered with something else: " + read.GetError().ToText());
    };
}

} // namespace Modules::Vorrel
