#pragma once

class ViewController;

// Puts a dark bar with the way back at the lower edge of a screen that hides the navigation bar. Gives its
// height.
double addBackBar(ViewController& screen);
