#pragma once

#include "base/Text.h"
#include "base/TypeName.h"
#include "engine/app/Application.h"
#include "sdk/time/ThreadDispatcher.h"

#include <optional>
#include <stdexcept>
#include <tuple>
#include <variant>

/// For whoever connects the library that a phone has for games. It is written in Java: here stands what its classes are
/// called, and how they call back. This game asks the engine and FeskActivity instead.
namespace Modules::General {

class FeskAndroidCallback;

/// What goes to Java or comes from there; the first one is null.
using JavaValue = std::variant<std::monostate, bool, std::int32_t, std::int64_t, std::string, std::vector<std::string>,
                               std::shared_ptr<const FeskAndroidCallback>>;
using JavaArguments = std::vector<JavaValue>;

/// Null reads as the default; another type than this throws.
template <class T>
T ValueOf(const JavaValue& value) {
    return value.index() == 0 ? T() : std::get<T>(value);
}

/// The phone's Java. Here, where there is none, nothing is called and every answer is null.
struct AndroidJava {
    std::function<JavaValue(const std::string& className, const std::string& methodName, const JavaArguments&)>
        callStatic = [](auto&...) { return JavaValue(); };
};

/// The Java class that belongs to T: a class of the game, or an empty one that only lends its name.
template <class T>
class FeskAndroidJavaSingletone {
public:
    /// For one with another name, or in a package with another name than its own. Its first use comes later.
    static void RegisterClassName(const std::string& classNameToSet, std::optional<std::string> packageNameToSet = {}) {
        className = classNameToSet;
        packageName = std::move(packageNameToSet).value_or(classNameToSet);
    }
    /// Its full name.
    static const std::string& Instance() {
        static const std::string instance = Base::Format("com.fesklibset.{0}.{1}", packageName, className);
        return instance;
    }
    /// From any thread. What goes wrong in Java is thrown here, and so is an answer of another type.
    template <class TReturnType = JavaValue>
    static TReturnType CallStatic(const std::string& methodName, const JavaArguments& args = {}) {
        JavaValue answer;
        ThreadDispatcher::CheckThreadAttach(
            [&] { answer = Engine::App().The<AndroidJava>().callStatic(Instance(), methodName, args); });
        if constexpr (std::is_same_v<TReturnType, JavaValue>)
            return answer;
        else
            return ValueOf<TReturnType>(answer);
    }

private:
    static std::string UsualPackage() {
        if constexpr (requires { T::PackageName; })
            return T::PackageName;
        else
            return std::string(Base::TypeName<T>());
    }
    static inline std::string className{Base::TypeName<T>()}, packageName = UsualPackage();
};

/// A callback of the game as Java has it: an object that implements an interface.
class FeskAndroidCallback {
public:
    static constexpr const char* FESKLIBSET_INTERFACE_CALLBACK = "com.fesklibset.FeskActivity.IFeskLibSetCallback";
    using Callback = std::function<void(const JavaArguments&)>;

    FeskAndroidCallback(Callback callback, float time, std::string interfaceName)
        : interfaceName(std::move(interfaceName)), callback(std::move(callback)), time(time) {}

    /// For Java, on any thread, whichever method of the interface it calls. Throws when these are not the arguments of
    /// the callback.
    void OnCallback(const JavaArguments& args) const;

    const std::string interfaceName;

private:
    const Callback callback;
    const float time;
};

class FeskAndroidJavaCallback {
    using Text = std::string;
    using Int = std::int32_t;
    template <class Callback, class... Shapes>
    static constexpr bool isOneOf = (std::is_same_v<Callback, Shapes> || ...);
    /// The interface has a method for each of these.
    template <class Callback>
    static constexpr bool hasMethod =
        isOneOf<Callback, void(), void(Text), void(Text, bool), void(Text, Int), void(Text, Text),
                void(Text, Text, bool, bool), void(bool), void(Int), void(Text, Text, Text, Int), void(Text, Text, Int),
                void(Text, Text, Int, Int), void(Int, bool), void(std::vector<Text>), void(Int, Text, Text),
                void(Int, Text), void(Int, Int, Text), void(Int, Int, Text, Text), void(Int, Int, Int, Text),
                void(Int, Int, Int, Text, Text)>;

    template <class... Arguments>
    static FeskAndroidCallback::Callback Unpacking(std::function<void(Arguments...)> callback) {
        static_assert(hasMethod<void(std::decay_t<Arguments>...)>, "Java cannot call this");
        if (!callback) return nullptr;
        return [callback = std::move(callback)](const JavaArguments& args) {
            if (args.size() != sizeof...(Arguments)) throw std::invalid_argument("Java has other arguments");
            [[maybe_unused]] auto next = args.begin();
            std::apply(callback, std::tuple<std::decay_t<Arguments>...>{ValueOf<std::decay_t<Arguments>>(*next++)...});
        };
    }

public:
    /// Something to hand to CallStatic(). Below 0 the callback comes at once, on the thread on which Java calls; else
    /// so many seconds of real time later, on the main thread, unless the scene ends before.
    template <class Callback>
    static JavaValue ProxyCallback(Callback callback, float time,
                                   std::string interfaceName = FeskAndroidCallback::FESKLIBSET_INTERFACE_CALLBACK) {
        return std::make_shared<const FeskAndroidCallback>(Unpacking(std::function(std::move(callback))), time,
                                                           std::move(interfaceName));
    }
};

} // namespace Modules::General
