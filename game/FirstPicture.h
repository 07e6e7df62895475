#pragma once

class Levels;

/// Puts into the scene what is seen before there is more of the game: the house in its garden.
void ShowFirstPicture(Levels& levels);
