// One triangle that covers the whole picture. The word UPSIDE_DOWN paints it as windows keep theirs.
out vec2 place;

void main()
{
#ifdef UPSIDE_DOWN
    place = vec2(gl_VertexID == 2 ? 2.0 : 0.0, gl_VertexID == 1 ? 2.0 : 0.0);
    gl_Position = vec4(place.x * 2.0 - 1.0, 1.0 - place.y * 2.0, 1.0, 1.0);
#else
    place = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
    gl_Position = vec4(place * 2.0 - 1.0, 1.0, 1.0);
#endif
}
