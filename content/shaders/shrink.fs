// A quarter of the size: each pixel is the mean of sixteen.
in vec2 place;
uniform sampler2D picture;
uniform vec2 one;                // size of a pixel of the picture
out vec4 color;

void main()
{
    color = vec4(0.25 * (texture(picture, place + one * vec2(-1.0, -1.0)).rgb + texture(picture, place + one * vec2(1.0, -1.0)).rgb
        + texture(picture, place + one * vec2(-1.0, 1.0)).rgb + texture(picture, place + one * vec2(1.0, 1.0)).rgb), 1.0);
}
