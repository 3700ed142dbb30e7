// Shade where surfaces come close to each other: beneath a chin, between sleeve and jacket, under a stall. It is found from
// depth alone, at half the size. With the word LAY: evens it out and lays it over the picture.
in vec2 place;
out vec4 color;

#ifdef LAY
uniform sampler2D shade;         // red: how open a spot is; green and blue: how far it is
uniform vec2 one;                // size of a pixel of it

float farness(vec4 c)
{
    return c.g + c.b / 255.0;
}

void main()
{
    ivec2 at = ivec2(place / one), last = textureSize(shade, 0) - 1;
    float here = farness(texelFetch(shade, min(at, last), 0)), sum = 0.0, weight = 0.0;
    for (int y = 0; y < 4; y++)
        for (int x = 0; x < 4; x++)
        {
            vec4 c = texelFetch(shade, clamp(at + ivec2(x, y) - 2 + ivec2(fract(place / one) + 0.5), ivec2(0), last), 0);
            float w = max(1.0 - abs(farness(c) - here) / (0.004 + here * 0.04), 0.02);
            sum += c.r * w;
            weight += w;
        }

    // Shade is never grey: it keeps some of the evening.
    color = vec4(mix(vec3(0.30, 0.20, 0.34), vec3(1.0), sum / weight), 1.0);
}
#else
uniform sampler2D depth;
uniform vec2 lens;               // from depth to metres
uniform vec2 half1;              // half the picture's width and height a metre before the lens
uniform vec2 one;                // size of a pixel, as a share of the picture
uniform vec2 drawn;              // how much of the picture's sides is drawn into

const float farthest = 60.0;
const int spots = 14;

// The middle of the pixel that is read there, as seen from the lens: anything less exact would rib a slanting floor.
vec3 spot(vec2 at)
{
    vec2 size = vec2(textureSize(depth, 0)) * drawn;
    ivec2 pixel = ivec2(clamp(at, 0.0, 0.9999) * size);
    float far = lens.y / (texelFetch(depth, pixel, 0).r * 2.0 - 1.0 - lens.x);
    return vec3(((vec2(pixel) + 0.5) / size * 2.0 - 1.0) * half1 * far, far);
}

void main()
{
    vec3 here = spot(place);
    float open = 1.0;
    if (here.z < farthest)
    {
        // The nearer neighbour on each axis lies on the same surface.
        vec3 right = spot(place + vec2(one.x, 0.0)) - here, left = here - spot(place - vec2(one.x, 0.0));
        vec3 above = spot(place + vec2(0.0, one.y)) - here, below = here - spot(place - vec2(0.0, one.y));
        vec3 normal = normalize(cross(abs(above.z) < abs(below.z) ? above : below, abs(right.z) < abs(left.z) ? right : left));
        float turn = 6.2832 * fract(52.9829 * fract(dot(gl_FragCoord.xy, vec2(0.06711, 0.00584)))), sum = 0.0;

        // Close to a face only folds and collars throw some.
        float reach = min(0.62, 0.16 * half1.x * here.z);
        vec2 wide = reach / (2.0 * half1 * here.z);
        for (int i = 0; i < spots; i++)
        {
            float out1 = (float(i) + 0.5) / float(spots), angle = turn + float(i) * 2.39996;
            vec3 way = spot(place + wide * out1 * vec2(cos(angle), sin(angle))) - here;
            float far2 = dot(way, way), near = max(reach * reach - far2, 0.0);
            sum += near * near * near * max(dot(way, normal) - 0.05 * reach - 0.003 * here.z, 0.0) / (far2 + 0.026 * reach * reach);
        }

        open = max(1.0 - sum * 3.5 * reach / (pow(reach, 6.0) * float(spots)), 0.0);
        open = mix(open, 1.0, smoothstep(farthest * 0.4, farthest, here.z));
    }

    float far = clamp(here.z / farthest, 0.0, 1.0) * 255.0;
    color = vec4(open, floor(far) / 255.0, fract(far), 1.0);
}
#endif
