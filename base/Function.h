#pragma once

// Includes std::function alone: all of <functional> takes half a second to compile, and nearly every file needs this
// one class.
#if __has_include(<bits/std_function.h>)
#    include <bits/std_function.h>
#else
#    include <functional>
#endif
