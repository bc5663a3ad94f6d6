// A library in the place of the planning engine, whose version a test can write.
extern "C" {
char tarvusFileVersion[32];
#ifndef WITHOUT_ENTRY
int CALLOMC() { return 0; }
#endif
}
