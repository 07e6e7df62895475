/*
 * Stores values along with their type, finds changed fields, and records call stacks for
 * exceptions. In SerializedValue, parameterType selects the one member that Value() and SetValue()
 * use. AssertionException collects bare addresses when it is created and turns them into text when
 * StackTrace() is first called.
 */
#include "spare/sdk/values/SerializedValues.h"

#include "sdk/log/CustomDebug.h"

#include <execinfo.h>

namespace Serialization {

// The variant's index is the type: a string has index 4, which is SerializedType::String. A new
// alternative must therefore keep both orders equal.
SerializedValue::SerializedValue(Any value, std::string name)
    : parameterType(static_cast<SerializedType>(value.index())), parameterName(std::move(name)) {
    SetValue(value);
}

SerializedValue::Any SerializedValue::Value() const {
    switch (parameterType) {
    case SerializedType::Boolean: return boolValue;
    case SerializedType::Integer: return intValue;
    case SerializedType::Float: return floatValue;
    case SerializedType::String: return stringValue;
    case SerializedType::ObjectReference: return objectValue;
    case SerializedType::Vector2: return vector2Value;
    case SerializedType::Vector3: return vector3Value;
    default: return {};
    }
}

// Each type has its own member, so changing the type converts nothing and leaves the other members
// as they were. If std::get throws, the old value stays.
void SerializedValue::SetValue(const Any& value) {
    switch (parameterType) {
    case SerializedType::Boolean: boolValue = std::get<bool>(value); break;
    case SerializedType::Integer: intValue = std::get<std::int32_t>(value); break;
    case SerializedType::Float: floatValue = std::get<float>(value); break;
    case SerializedType::String: stringValue = std::get<std::string>(value); break;
    case SerializedType::ObjectReference: objectValue = std::get<Object>(value); break;
    case SerializedType::Vector2: vector2Value = std::get<Base::Vector2>(value); break;
    case SerializedType::Vector3: vector3Value = std::get<Base::Vector3>(value); break;
    default: break;
    }
}

std::vector<SerializedField> SerializeUtility::Diff(const FieldTexts& original, const FieldTexts& instance) {
    std::vector<SerializedField> changed;
    for (auto& [name, text] : instance) {
        const auto old = original.find(name);
        // Fields are compared as JSON text, and those that the original lacks are skipped.
        if (old == original.end() || old->second == text) continue;
        changed.push_back({name, text});
        CustomDebug::Log(name + " : " + text);
    }
    return changed;
}

} // namespace Serialization

namespace Assertions {

// Must not be inlined, because one frame is dropped for this constructor. At most 64 calls are
// recorded, counted before the hidden ones are removed.
[[gnu::noinline]] AssertionException::AssertionException(std::string message, int hiddenCalls)
    : message(std::move(message)), frames(64) {
    frames.resize(static_cast<std::size_t>(backtrace(frames.data(), static_cast<int>(frames.size()))));
    // 1 for this constructor
    const auto hidden = std::min(frames.size(), static_cast<std::size_t>(1 + std::max(hiddenCalls, 0)));
    frames.erase(frames.begin(), frames.begin() + static_cast<std::ptrdiff_t>(hidden));
}

const std::string& AssertionException::StackTrace() const {
    if (!stackTrace.empty()) return stackTrace;
    // The lines lie in a single block from malloc, so freeing the array frees them too.
    const std::unique_ptr<char*, decltype(&std::free)> lines(
        backtrace_symbols(frames.data(), static_cast<int>(frames.size())), &std::free);
    // If no lines could be made, the text stays empty and the next call tries again.
    for (std::size_t i = 0; lines && i < frames.size(); ++i) stackTrace.append(lines.get()[i]) += '\n';
    return stackTrace;
}

} // namespace Assertions
