#pragma once

class HttpServer;

inline constexpr char kMapPath[] = "/map";
inline constexpr char kMapKey[] = "0123456789abcdef0123456789abcdef";

// Draws a town around whatever place is asked for, the same one each time, with a marker in the middle. A
// wrong key is answered with an error text, as a success.
void serveMapPictures(HttpServer& http);
