#pragma once
#include "base/Std.h"

/// What names of players are made of, from one sign to another: all of it is in the game's font, and nothing
/// in it changes how the text around a name stands.
inline constexpr std::pair<char32_t, char32_t> NAME_SIGNS[]{
    {U' ', U'~'},           {U'\u00a1', U'\u00ac'}, {U'\u00ae', U'\u00ff'},
    {U'\u0391', U'\u03a1'}, {U'\u03a3', U'\u03a9'}, {U'\u03b1', U'\u03c9'}, // Greek
    {U'\u0401', U'\u0401'}, {U'\u0410', U'\u044f'}, {U'\u0451', U'\u0451'}, // Cyrillic
    {U'\u1ea0', U'\u1ef9'},                                                 // Vietnamese
    {U'\u2018', U'\u201a'}, {U'\u201c', U'\u201e'}, {U'\u2025', U'\u2027'},
    {U'\u2190', U'\u2199'}, {U'\u2605', U'\u2606'}, {U'\u2660', U'\u266f'}, // stars, suits and notes
    {U'\u3000', U'\u3029'}, {U'\u3041', U'\u3096'}, {U'\u3099', U'\u30ff'}, // Japanese
    {U'\u3400', U'\u4db5'}, {U'\u4e00', U'\u9fef'},                         // Chinese
    {U'\uac00', U'\ud7a3'},                                                 // Korean
    {U'\uff01', U'\uff9f'}};
