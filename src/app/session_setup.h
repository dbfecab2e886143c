#pragma once

// Makes the sessions with the message server and the app server ready to log in: the services that handle
// what they receive, and how a login is made of the account that is signed in. Once, at launch.
namespace session_setup {

void prepare();

}  // namespace session_setup
