// What shines, at a quarter of the size: lamps and signs by their alpha, and a little of everything nearly white.
in vec2 place;
uniform sampler2D picture;
uniform vec2 one;                // size of a pixel of the picture
uniform vec2 drawn;              // how much of the picture's sides is drawn into
out vec4 color;

vec3 shining(vec2 at)
{
    vec4 c = texture(picture, at);
    float white = smoothstep(0.86, 1.0, min(c.r, min(c.g, c.b)) * 0.5 + max(c.r, max(c.g, c.b)) * 0.5);
    return c.rgb * (1.82 * max(c.a - 0.45, 0.0) + 0.12 * white);
}

void main()
{
    vec2 at = min(place * drawn, drawn - 2.0 * one);
    color = vec4(0.25 * (shining(at + one * vec2(-1.0, -1.0)) + shining(at + one * vec2(1.0, -1.0))
        + shining(at + one * vec2(-1.0, 1.0)) + shining(at + one * vec2(1.0, 1.0))), 1.0);
}
