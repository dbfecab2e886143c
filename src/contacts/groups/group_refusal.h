#pragma once

// Says why the server has refused a change of a public group. Success and unknown states show nothing.
void showGroupRefusal(int state);
