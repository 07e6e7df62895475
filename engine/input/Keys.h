#pragma once

#include <cstdint>

namespace Engine {

/// Keys and mouse buttons. A key that prints a character has the code of that character, in lower case: `Key('a')`.
enum class Key : std::int16_t {
    Backspace = 8,
    Tab = 9,
    Return = 13,
    Pause = 19,
    /// Also the back key of a phone.
    Escape = 27,
    Space = 32,
    Delete = 127,
    Keypad0 = 256, // to 265
    KeypadPeriod = 266,
    KeypadDivide,
    KeypadMultiply,
    KeypadMinus,
    KeypadPlus,
    KeypadEnter,
    KeypadEquals,
    Up = 273,
    Down,
    Right,
    Left,
    Insert,
    Home,
    End,
    PageUp,
    PageDown,
    F1 = 282, // to F15
    NumLock = 300,
    CapsLock,
    ScrollLock,
    RightShift,
    LeftShift,
    RightControl,
    LeftControl,
    RightAlt,
    LeftAlt,
    RightCommand,
    LeftCommand,
    Help = 315,
    Print,
    Menu = 319,
    /// The left mouse button or the first finger, then the right and the middle button, up to the seventh.
    Mouse0 = 323,
    Mouse1,
    Mouse2,
};

inline constexpr int KeyCount = 330;

} // namespace Engine
