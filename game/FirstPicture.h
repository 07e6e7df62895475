#pragma once

class Levels;

/// What `--levels` begins with: the house in its garden, and a button to play.
void ShowFirstPicture(Levels& levels);
