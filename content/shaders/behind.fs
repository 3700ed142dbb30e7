// What lies behind those who talk is soft. With the word TAKE: picks it out, at a quarter of the size, with how much of it
// is meant as alpha. Without: lays the blurred rest over the picture, so that no colour of a person runs into his surroundings.
in vec2 place;
uniform sampler2D picture;
uniform sampler2D depth;
uniform vec2 lens;               // from depth to metres
uniform vec2 soft;               // metres from which softness begins, and where it is whole
uniform vec2 one;                // size of a pixel of the picture
uniform vec2 drawn;              // how much of the picture's sides is drawn into
out vec4 color;

float behind(vec2 at)
{
    return smoothstep(soft.x, soft.y, lens.y / (texture(depth, at).r * 2.0 - 1.0 - lens.x));
}

#ifdef TAKE
vec4 taken(vec2 at)
{
    float share = behind(at);
    return vec4(texture(picture, at).rgb * share, share);
}
#endif

void main()
{
#ifdef TAKE
    vec2 at = min(place * drawn, drawn - 2.0 * one);
    color = 0.25 * (taken(at + one * vec2(-1.0, -1.0)) + taken(at + one * vec2(1.0, -1.0)) + taken(at + one * vec2(-1.0, 1.0)) + taken(at + one * vec2(1.0, 1.0)));
#else
    vec4 blurred = texture(picture, place);
    color = vec4(blurred.rgb / max(blurred.a, 0.004), behind(place * drawn) * smoothstep(0.0, 0.02, blurred.a));
#endif
}
