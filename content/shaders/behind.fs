// What lies behind those who talk is soft. With the word TAKE: picks it out, at a quarter of the size, with how much of it
// is meant as alpha. Without: lays the blurred rest over the picture, so that no colour of a person runs into his surroundings.
// On the way there it is a little soft first: sharp and blurred in one would be a ghost.
in vec2 place;
uniform sampler2D picture;
uniform sampler2D taken;          // the same before it was blurred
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
vec4 taking(vec2 at)
{
    float share = smoothstep(0.0, 0.3, behind(at));
    return vec4(texture(picture, at).rgb * share, share);
}
#endif

void main()
{
#ifdef TAKE
    vec2 at = min(place * drawn, drawn - 2.0 * one);
    color = 0.25 * (taking(at + one * vec2(-1.0, -1.0)) + taking(at + one * vec2(1.0, -1.0)) + taking(at + one * vec2(-1.0, 1.0)) + taking(at + one * vec2(1.0, 1.0)));
#else
    float share = behind(place * drawn);
    vec4 little = texture(taken, place), blurred = texture(picture, place);
    color = vec4(mix(little.rgb / max(little.a, 0.004), blurred.rgb / max(blurred.a, 0.004), smoothstep(0.4, 1.0, share)), smoothstep(0.0, 0.4, share) * smoothstep(0.0, 0.02, little.a));
#endif
}
