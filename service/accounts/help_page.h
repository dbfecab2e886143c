#pragma once

class HttpServer;

inline constexpr char kHelpPath[] = "/help";

// The page that "帮助" opens.
void serveHelpPage(HttpServer& http);
